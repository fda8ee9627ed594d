/*
 * Shows one line of the ticket with its price, quantity buttons, amount and a button to remove it.
 * It keeps no state of its own: touches go up through the callbacks, and the changed line comes
 * back as props. The stock checks get the whole ticket along with the line, since other lines can
 * use up the same product.
 */
import { X } from "lucide-react";
import { useLayoutEffect, useRef } from "react";
import { classNames } from "#app/widgets/classNames";
import { IconButton } from "#app/widgets/IconButton";
import { hasStockForOneMore, lacksStock, lineName, linePriceText } from "../cart/lineRules";
import { maxCountedQuantity } from "../cart/ticketRules";
import type { CartLine } from "../cartRules";
import { moneyText, sumSoles } from "../solesRules";
import { LineQuantityStepper } from "./LineQuantityStepper";
import styles from "./PosTicketLine.module.css";

interface PosTicketLineProps {
  line: CartLine;
  /** The whole ticket: the same product can be in it loose and packed. */
  lines: readonly CartLine[];
  isSelected: boolean;
  isReadOnly: boolean;
  allowNegativeStock: boolean;
  onSelect: () => void;
  onStep: (step: 1 | -1) => void;
  onRemove: () => void;
}

export function PosTicketLine(props: PosTicketLineProps) {
  const { line, lines, isSelected, isReadOnly, allowNegativeStock } = props;
  // The discount is already taken off `subtotal`; the price before it has to be added up again.
  const { quantity, subtotal, discount } = line;
  const item = useRef<HTMLLIElement>(null);

  // What was just scanned or touched must be in sight.
  // biome-ignore lint/correctness/useExhaustiveDependencies: also when the quantity of the selected line changes
  useLayoutEffect(() => {
    // With "nearest" the list moves no further than needed, and not at all if the line is in full
    // view. Scanning the same product again changes just its quantity, which is why that sets off
    // the effect, too.
    if (isSelected) item.current?.scrollIntoView({ block: "nearest" });
  }, [isSelected, quantity]);

  // The stepper is left out for a fraction such as 1.5 and for read-only use. Stepping up ends at
  // `maxCountedQuantity` even where negative stock is allowed; that permission lifts just the
  // stock check, and "Sin stock" warns instead. With a subtotal of 18 and a discount of 2, the
  // amount reads 20 struck through, 18, and - 2.
  return (
    <li ref={item} className={classNames(styles.line, isSelected && styles.selected)}>
      <button
        type="button"
        aria-pressed={isSelected}
        className={styles.product}
        onClick={props.onSelect}
      >
        <strong className={styles.name}>{lineName(line)}</strong>
        <span className={styles.price}>
          {allowNegativeStock && lacksStock(line, lines) && (
            <span className={styles.missing}>Sin stock</span>
          )}
          {linePriceText(line)}
        </span>
      </button>
      {Number.isInteger(quantity) && !isReadOnly && (
        <div className={styles.stepper}>
          <LineQuantityStepper
            productName={line.product.name}
            quantity={quantity}
            canStepUp={
              quantity < maxCountedQuantity &&
              (allowNegativeStock || hasStockForOneMore(line, lines))
            }
            onStep={props.onStep}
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
        onClick={props.onRemove}
      />
    </li>
  );
}
