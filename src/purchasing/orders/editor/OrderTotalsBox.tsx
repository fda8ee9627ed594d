import { Notice } from "#app/widgets/Notice";
import { formatMoney } from "#core/db/money/cents";
import styles from "./OrderEditor.module.css";
import type { OrderEditing } from "./useOrderEditor";

export function OrderTotalsBox({ editing }: { editing: OrderEditing }) {
  const { lines, totals, shortfall } = editing;
  return (
    <div className={styles.totals}>
      {shortfall > 0 && (
        <Notice variant="warning">
          No llega al pedido mínimo del proveedor: faltan {formatMoney(shortfall)} de base
          imponible.
        </Notice>
      )}
      <dl className={styles.amounts}>
        <dt>Productos a pedir</dt>
        <dd>{lines.length}</dd>
        <dt>Base imponible</dt>
        <dd>{formatMoney(totals.base)}</dd>
        <dt>IGV 18 %</dt>
        <dd>{formatMoney(totals.igv)}</dd>
        <dt className={styles.total}>Total</dt>
        <dd className={styles.total}>{formatMoney(totals.total)}</dd>
      </dl>
    </div>
  );
}
