/*
 * Draws one line of the ticket with its name, price, stepper, amounts and remove button. It
 * changes nothing itself: a press calls one of the ticket's actions with the line's key, and the
 * result comes back as new props. The selected line also keeps itself in view.
 */
import { X } from "lucide-react";
import { memo, useLayoutEffect, useRef } from "react";
import { useSession } from "#app/session";
import { classNames } from "#app/widgets/classNames";
import { IconButton } from "#app/widgets/IconButton";
import { moneyText, sumSoles } from "#core/db/money/soles";
import { type CartLine, cartLineKey } from "#pos/sales/cartRules";
import { lineName, linePriceText } from "../ticket/lineRules";
import type { TicketActions } from "../ticket/usePosCart";
import { LineQuantityStepper } from "./LineQuantityStepper";
import styles from "./PosTicketLine.module.css";

interface PosTicketLineProps {
  line: CartLine;
  isSelected: boolean;
  /** The ticket takes more of the product than there is. */
  isWithoutStock: boolean;
  canStepUp: boolean;
  actions: TicketActions;
}

/**
 * Memo compares the props by identity, so a line is spared a new drawing only while line and
 * actions stay the same objects.
 */
export const PosTicketLine = memo(function PosTicketLine(props: PosTicketLineProps) {
  const { line, isSelected, isWithoutStock, canStepUp, actions } = props;
  const { isReadOnly } = useSession();
  // Tells a product sold loose from the same product by package, so that an action reaches this
  // line and not the other.
  const key = cartLineKey(line);
  const { quantity, subtotal, discount } = line;
  const item = useRef<HTMLLIElement>(null);

  // What was just scanned or touched must be in sight.
  // biome-ignore lint/correctness/useExhaustiveDependencies: also when the selected line itself changes
  useLayoutEffect(() => {
    // With "nearest" the list moves only as far as it must, and not at all if the line is already
    // in full view.
    if (isSelected) item.current?.scrollIntoView({ block: "nearest" });
  }, [isSelected, quantity, discount]);

  // A fractional quantity such as 0.3 gets no stepper, nor does any line in a read-only session.
  // The subtotal is already after the discount, so the struck amount is the sum of both: 10 with a
  // discount of 3.5 shows 13.5 struck, then 10, then - 3.5. Without a discount, or with 0, only
  // the subtotal is shown.
  return (
    <li ref={item} className={classNames(styles.line, isSelected && styles.selected)}>
      <button
        type="button"
        aria-pressed={isSelected}
        className={styles.product}
        onClick={() => actions.handleSelectLine(key)}
      >
        <strong className={styles.name}>{lineName(line)}</strong>
        <span className={styles.price}>
          {isWithoutStock && <span className={styles.missing}>Sin stock</span>}
          {linePriceText(line)}
        </span>
      </button>
      {Number.isInteger(quantity) && !isReadOnly && (
        <div className={styles.stepper}>
          <LineQuantityStepper
            productName={line.product.name}
            quantity={quantity}
            canStepUp={canStepUp}
            onStep={(step) => actions.handleUpdateQuantity(key, step)}
          />
        </div>
      )}
      <p className={styles.amount}>
        {discount ? <s>{moneyText(sumSoles([subtotal, discount]))}</s> : null}
        <strong>{moneyText(subtotal)}</strong>
        {discount ? <span>- {moneyText(discount)}</span> : null}
      </p>
      <IconButton
        icon={X}
        label="Quitar articulo"
        className={styles.remove}
        onClick={() => actions.handleRemoveItem(key)}
      />
    </li>
  );
});
