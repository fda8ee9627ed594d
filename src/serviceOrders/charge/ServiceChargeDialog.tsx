import { Receipt } from "lucide-react";
import { useId } from "react";
import { ApprovalCodeField } from "#access/approvals/flow/ApprovalCodeField";
import { ActionButton } from "#app/widgets/ActionButton";
import { CheckboxField } from "#app/widgets/CheckboxField";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { type Cents, formatMoney } from "#core/db/money/cents";
import type { ServiceOrderLine } from "#core/db/records/serviceOrder";
import { lineNetCents } from "../lines/serviceLineRules";
import styles from "./ServiceChargeDialog.module.css";
import type { CreditCharge } from "./useCreditCharge";

interface ServiceChargeDialogProps {
  /** What can be charged. */
  lines: readonly ServiceOrderLine[];
  isSelected: (line: ServiceOrderLine) => boolean;
  onSelect: (line: ServiceOrderLine, isSelected: boolean) => void;
  /** Of the selected lines. */
  total: Cents;
  /** Everything is being paid: does the device leave the shop? */
  asksToTake: boolean;
  takesNow: boolean;
  onTakesNow: (takesNow: boolean) => void;
  /** Money that the customer left before. */
  depositedCents: Cents;
  /** Of that, what stays his after the charge. */
  inFavor: Cents;
  /** What he pays now beyond that; null where he can't pay it here. */
  rest: Cents | null;
  onPayRest: () => void;
  /** Where he gets it back, if he needs a boleta or factura; missing where the store hands out none. */
  onOpenCredit: (() => void) | undefined;
  blockedReason: string | null;
  /** Null where nobody may owe. */
  credit: CreditCharge | null;
  onCharge: () => void;
  onClose: () => void;
}

/** Which lines are paid, and how: at the counter's checkout, or later. */
export function ServiceChargeDialog(props: ServiceChargeDialogProps) {
  const { lines, total, takesNow, depositedCents, inFavor, rest } = props;
  const { blockedReason, credit, onClose } = props;
  const isBusy = credit?.charge.isRunning ?? false;
  const canCharge = total > 0 && !blockedReason;
  const deposited = formatMoney(depositedCents);

  return (
    <ModalShell
      id={useId()}
      title="Cobrar"
      icon={Receipt}
      onClose={onClose}
      isBusy={isBusy}
      footer={
        <>
          {credit?.charge.error && <Notice variant="danger">{credit.charge.error}</Notice>}
          <ActionButton label="Volver" variant="secondary" isBusy={isBusy} onClick={onClose} />
          {credit && (
            <ActionButton
              label="Fiar"
              variant="secondary"
              disabled={!canCharge}
              isBusy={isBusy}
              onClick={() => credit.charge.run()}
            />
          )}
          <ActionButton
            label={rest === 0 ? "Usar lo que dejó" : `Cobrar ${formatMoney(rest ?? total)}`}
            disabled={!canCharge || (rest === null && credit !== null && depositedCents > 0)}
            isBusy={isBusy}
            onClick={rest === null ? props.onCharge : props.onPayRest}
            data-starts-focused
          />
        </>
      }
    >
      <div className={styles.content}>
        {blockedReason && <Notice variant="danger">{blockedReason}</Notice>}
        {lines.length === 0 && <p>No hay líneas por cobrar.</p>}
        <ul aria-label="Líneas por cobrar" className={styles.lines}>
          {lines.map((line) => (
            <li key={line.id}>
              <CheckboxField
                label={`${line.quantity === 1 ? "" : `${line.quantity} x `}${line.description}`}
                checked={props.isSelected(line)}
                onChange={(isSelected) => props.onSelect(line, isSelected)}
              />
              <span>{formatMoney(lineNetCents(line))}</span>
            </li>
          ))}
        </ul>
        {props.asksToTake && (
          <CheckboxField
            label="El cliente se lleva el equipo ahora"
            hint={
              takesNow
                ? "Al cobrar todo, la orden queda entregada. No se puede deshacer."
                : "Queda pagada y el equipo sigue en el taller. Cuando lo recoja, márcala Lista y usa Entregar."
            }
            checked={takesNow}
            onChange={props.onTakesNow}
          />
        )}
        {depositedCents > 0 && (
          <Notice
            variant="info"
            action={
              props.onOpenCredit && (
                <ActionButton
                  label="Ir a Fiados"
                  variant="secondary"
                  size="sm"
                  onClick={props.onOpenCredit}
                />
              )
            }
          >
            {rest !== null
              ? `Dejó ${deposited} a cuenta: se descuenta, y sale una nota de venta.`
              : credit
                ? `Dejó ${deposited} a cuenta: usa Fiar (nota de venta) para descontarlo y cobra el saldo como abono en Fiados.`
                : `Dejó ${deposited} a cuenta y Fiados no está disponible: si cobras al contado, ese dinero queda a su favor en Fiados.`}
            {rest !== null &&
              inFavor > 0 &&
              ` Quedan ${formatMoney(inFavor)} a su favor en Fiados.`}
            {props.onOpenCredit &&
              " Para darle boleta o factura por todo, devuélvele antes ese dinero en el historial de Fiados."}
          </Notice>
        )}
        {credit?.asksCode && (
          <ApprovalCodeField
            hint="Pasa el límite de crédito"
            code={credit.code}
            onChange={credit.setCode}
          />
        )}
      </div>
    </ModalShell>
  );
}
