import { type FormEvent, useId, useRef, useState } from "react";
import { useTillKeyboard } from "#app/scanner/useTillKeyboard";
import { ActionButton, SubmitButton } from "#app/widgets/ActionButton";
import { currentFormFactor } from "#app/widgets/formFactor";
import { SegmentedField } from "#app/widgets/MobileSegmented";
import { Notice } from "#app/widgets/Notice";
import { Overlay } from "#app/widgets/Overlay";
import { NumberField } from "#app/widgets/TextField";
import { useUnsavedDialog } from "#app/widgets/useUnsavedDialog";
import type { Soles } from "#core/db/money/cents";
import { moneyText } from "#core/db/money/soles";
import type { CartLine } from "#pos/sales/cartRules";
import { type DiscountMode, discountTextError } from "#pos/sales/discountRules";
import { SaleDialogLayout } from "../saleDialog/SaleDialogLayout";
import { BelowCostConfirm } from "./BelowCostConfirm";
import { DiscountLineRow } from "./DiscountLineRow";
import styles from "./DiscountModal.module.css";
import {
  changeDiscountMode,
  currentDiscounts,
  discountRows,
  discountTotals,
  freeThroughDiscount,
  freeThroughDiscountText,
  isDiscountTyped,
  typeGeneralDiscount,
  typeLineDiscount,
} from "./ticketDiscountRules";

interface DiscountModalProps {
  isOpen: boolean;
  items: readonly CartLine[];
  /** The module that the ticket belongs to. */
  areaLabel?: string | undefined;
  generalLabel?: string | undefined;
  /** No line may end at S/ 0.00. */
  blockFreeLines?: boolean | undefined;
  onClose: () => void;
  /** Gets the discount of every line, 0 where there is none. */
  onApply: (discounts: ReadonlyMap<string, Soles>) => void;
}

/** Takes something off a ticket, line by line or all at once. */
export function DiscountModal({ isOpen, ...props }: DiscountModalProps) {
  return isOpen && <OpenDiscount {...props} />;
}

const modes = [
  { value: "AMOUNT", label: "Monto (S/)" },
  { value: "PERCENT", label: "Porcentaje (%)" },
] as const satisfies readonly { value: DiscountMode; label: string }[];

function OpenDiscount(props: Omit<DiscountModalProps, "isOpen">) {
  const { items, onClose, blockFreeLines = false } = props;
  const { areaLabel = "Punto de Venta", generalLabel = "Descuento general al ticket" } = props;
  const [typed, setTyped] = useState(() => currentDiscounts(items));
  const [isConfirmingLoss, setIsConfirmingLoss] = useState(false);
  const { guard, question } = useUnsavedDialog(isDiscountTyped(items, typed), onClose);
  const formId = useId();

  const rows = discountRows(items, typed);
  const totals = discountTotals(rows);
  const generalError = discountTextError(typed.mode, typed.generalText);
  const canApply = !generalError && rows.every(({ error }) => !error);
  const free = freeThroughDiscount(rows, blockFreeLines);
  const lossRows = rows.filter(({ loss }) => loss > 0);
  const unit = typed.mode === "AMOUNT" ? "S/" : "%";

  const frame = useRef<HTMLDivElement>(null);
  useTillKeyboard({
    within: frame,
    onKey(key) {
      if (key === "Enter") confirm();
    },
    remember: () => () => setTyped(typed),
  });

  /** Whoever chose the wrong one types the number again, at a till without reaching for the field. */
  function changeMode(mode: DiscountMode) {
    setTyped(changeDiscountMode(items, typed, mode));
    frame.current?.querySelector<HTMLElement>("[data-starts-focused]")?.focus();
  }

  function apply() {
    props.onApply(new Map(rows.map(({ key, discount }) => [key, discount])));
    onClose();
  }

  function confirm() {
    if (free || !canApply) return;
    if (lossRows.length > 0) setIsConfirmingLoss(true);
    else apply();
  }

  function submit(event: FormEvent) {
    event.preventDefault();
    confirm();
  }

  return (
    <Overlay label="Descuento" onClose={guard.onLeave}>
      <SaleDialogLayout
        ref={frame}
        area={areaLabel}
        title="Descuento"
        grows="result"
        onClose={onClose}
        controls={
          <form id={formId} className={styles.form} onSubmit={submit}>
            <SegmentedField
              label="Tipo de descuento"
              options={modes}
              value={typed.mode}
              onChange={changeMode}
            />
            <NumberField
              label={`${generalLabel} (${unit})`}
              placeholder="0"
              countedIn={unit}
              hint="Se reparte entre todos los productos. También puedes poner el descuento producto por producto."
              value={typed.generalText}
              error={generalError}
              onChange={(text) => setTyped(typeGeneralDiscount(items, typed, text))}
              data-starts-focused={currentFormFactor() === "DESKTOP" || undefined}
            />
            {free && <Notice variant="danger">{freeThroughDiscountText(free)}</Notice>}
            <ActionButton
              label="Quitar todos los descuentos"
              variant="secondary"
              onClick={() => setTyped({ ...typed, textByKey: new Map(), generalText: "" })}
            />
            <div className={styles.buttons}>
              <ActionButton label="Atrás" variant="secondary" size="lg" onClick={onClose} />
              <SubmitButton label="Aplicar" size="lg" disabled={free !== null || !canApply} />
            </div>
          </form>
        }
        result={
          <>
            <ul aria-label="Productos" className={styles.rows}>
              {rows.map((row) => (
                <DiscountLineRow
                  key={row.key}
                  row={row}
                  unit={unit}
                  formId={formId}
                  onChange={(text) =>
                    setTyped((current) => typeLineDiscount(current, row.key, text))
                  }
                />
              ))}
            </ul>
            <dl className={styles.totals}>
              <dt>Costo normal</dt>
              <dd>{moneyText(totals.listTotal)}</dd>
              <dt>Descuento</dt>
              <dd>- {moneyText(totals.discount)}</dd>
              <dt className={styles.final}>Costo final</dt>
              <dd className={styles.final}>{moneyText(totals.finalTotal)}</dd>
            </dl>
          </>
        }
      />
      {isConfirmingLoss && (
        <BelowCostConfirm
          rows={lossRows}
          onAccept={apply}
          onClose={() => setIsConfirmingLoss(false)}
        />
      )}
      {question}
    </Overlay>
  );
}
