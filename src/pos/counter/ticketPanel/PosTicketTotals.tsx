/*
 * Shows the total of the ticket, its discount if there is one, and the tax with its rate.
 * Everything is worked out from the lines at each render, so no sum has to be kept in step with
 * the cart. A read-only session adds a notice that charging is blocked.
 */
import { useSession } from "#app/session";
import { Notice } from "#app/widgets/Notice";
import { trimDecimalZeros } from "#core/db/money/exactDecimal";
import { moneyText } from "#core/db/money/soles";
import { todayIgvRate } from "#einvoice/igvScheduleRules";
import type { CartLine } from "#pos/sales/cartRules";
import { sumLineDiscounts } from "#pos/sales/discountRules";
import { cartTotals } from "#pos/sales/saleTaxRules";
import styles from "./PosTicketTotals.module.css";

export function PosTicketTotals({ lines }: { lines: readonly CartLine[] }) {
  const { store, isReadOnly } = useSession();
  // The rate depends on the store's schedule and the current time. The same value goes into the
  // totals and the label, so the percentage shown is the one applied.
  const igvRate = todayIgvRate(store?.igvSchedule, Date.now());
  const { totalAmount, taxAmount } = cartTotals(lines, igvRate);
  // Only for display: the line subtotals are already after discount, so it mustn't be taken off
  // the total again.
  const discount = sumLineDiscounts(lines);
  return (
    <div className={styles.totals}>
      {isReadOnly && (
        <Notice variant="warning">
          Modo Soporte: Solo Lectura. Cobros bloqueados para proteger al cliente.
        </Notice>
      )}
      <p className={styles.total}>
        Total:
        <strong>{moneyText(totalAmount)}</strong>
      </p>
      {discount > 0 && (
        <p className={styles.detail}>
          Descuento:
          <span>- {moneyText(discount)}</span>
        </p>
      )}
      <p className={styles.detail}>
        Impuestos (IGV {trimDecimalZeros(igvRate)}%):
        <span>{moneyText(taxAmount)}</span>
      </p>
    </div>
  );
}
