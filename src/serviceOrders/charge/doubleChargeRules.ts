import type { SaleId } from "#core/db/records/ids";
import type {
  ServiceOrder,
  ServiceOrderEvent,
  ServiceOrderLine,
} from "#core/db/records/serviceOrder";
import { groupBy } from "#core/groupByRules";
import { lineSaleIds } from "#pos/sales/chargedLineRules";
import { chainRoots } from "../lines/serviceLineChangeRules";
import { isLineActive } from "../lines/serviceLineRules";

/** What two devices that were out of touch took too much. */
export function doubleChargeWarnings(
  order: ServiceOrder,
  lines: readonly ServiceOrderLine[],
  events: readonly ServiceOrderEvent[],
): string[] {
  const receiptsOf = (saleIds: readonly SaleId[]) =>
    saleIds.map((id) => receiptOf(events, id)).join(" y ");
  const roots = chainRoots(lines);
  const chains = groupBy(lines.filter(isLineActive), ({ id }) => roots.get(id));
  const doubled = [...chains.values()].flatMap((chain) => {
    const saleIds = [...new Set(chain.flatMap(lineSaleIds))];
    const charged = chain.filter(({ saleId }) => saleId).at(-1);
    if (!charged || saleIds.length < 2) return [];
    const receipts = receiptsOf(saleIds);
    return [`"${charged.description}" se cobró dos veces (${receipts}). Anula la venta que sobra.`];
  });
  const paid = [...new Set(lines.flatMap(lineSaleIds))];
  if (order.status !== "CANCELADO" || paid.length === 0) return doubled;
  return [
    ...doubled,
    `La orden se anuló en un equipo y se cobró en otro (${receiptsOf(paid)}). Revisa la venta y anúlala si no corresponde.`,
  ];
}

function receiptOf(events: readonly ServiceOrderEvent[], saleId: SaleId): string {
  const charge = events.find(
    ({ kind, payload }) => kind === "CHARGE" && payload.saleId === saleId && payload.receipt,
  );
  return typeof charge?.payload.receipt === "string" ? charge.payload.receipt : "sin número";
}
