import { Notice } from "#app/widgets/Notice";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import type { SalonFloor } from "./floor/useSalonFloor";
import { orderDisplayLabel } from "./orders/openOrderRules";

const listOf = new Intl.ListFormat("es");

/** Accounts that two tills have both taken money for while they were out of touch. */
export function DoubleChargeAlerts({ floor }: { floor: SalonFloor }) {
  return floor.doubleCharges.map(({ order, sales }) => {
    const table = floor.views.find(({ table: { id } }) => id === order.tableId)?.table;
    const receipts = sales.map(({ series, correlative }) =>
      formatDocumentNumber(series, correlative),
    );
    return (
      <Notice key={order.id} variant="danger">
        {orderDisplayLabel(order, table?.label)} se cobró dos veces ({listOf.format(receipts)}).
        Anula la venta que sobra.
      </Notice>
    );
  });
}
