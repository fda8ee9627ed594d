import { useLiveQuery } from "dexie-react-hooks";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { Notice } from "#app/widgets/Notice";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import type { TableView } from "./floor/tableViewRules";
import { orderDisplayLabel } from "./orders/openOrderRules";

const listOf = new Intl.ListFormat("es");

/** Accounts that two tills have both taken money for while they were out of touch. */
export function DoubleChargeAlerts({ views }: { views: readonly TableView[] }) {
  const { storeId } = useSession();
  const charges = useLiveQuery(
    () =>
      serviceRegistry.openOrders.getDoubleCharges({ tenantId: storeId, storeId }).catch((cause) => {
        console.error("[salon]", cause);
        return [];
      }),
    [storeId],
  );
  return charges?.map(({ order, sales }) => {
    const table = views.find(({ table: { id } }) => id === order.tableId)?.table;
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
