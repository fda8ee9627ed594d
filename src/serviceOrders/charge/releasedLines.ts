import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, SaleId, UserId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { ServiceOrderLine } from "#core/db/records/serviceOrder";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { lineSaleIds } from "#pos/sales/chargedLineRules";
import { releaseLineFromSale } from "../lines/serviceLineRules";
import { buildServiceOrderEvent } from "../orders/serviceOrderRecords";

/** What the transaction around `releaseServiceLinesOfSale` covers. */
export const releasedLineTables = [
  "serviceOrders",
  "serviceOrderLines",
  "serviceOrderEvents",
] as const satisfies readonly (keyof LocalDatabase)[];

/**
 * A cancelled sale no longer pays the lines of its repair: they can be charged again. Also those that don't name it here:
 * where another sale of the same line was cancelled before, the charge may still be on its way.
 */
export async function releaseServiceLinesOfSale(
  db: LocalDatabase,
  sale: Sale,
  actorId: UserId,
  now: IsoTime,
): Promise<void> {
  const order = sale.serviceOrderId && (await db.serviceOrders.get(sale.serviceOrderId));
  if (!order || order.tenantId !== sale.tenantId) return;
  const lines = await db.serviceOrderLines.where("orderId").equals(order.id).toArray();
  const paid = new Set(sale.items.map(({ serviceOrderLineId }) => serviceOrderLineId));
  const released = lines
    .filter(({ id, tenantId }) => tenantId === sale.tenantId && paid.has(id))
    .map((line) => releaseLineFromSale(withSale(line, sale.id), sale.id, now));
  await db.serviceOrderLines.bulkPut(released);
  const payload = {
    saleId: sale.id,
    receipt: formatDocumentNumber(sale.series, sale.correlative),
    cancelled: true,
    lines: released.length,
  };
  await db.serviceOrderEvents.add(
    buildServiceOrderEvent(order, "CHARGE", { actorId, now }, payload),
  );
}

const withSale = (line: ServiceOrderLine, saleId: SaleId): ServiceOrderLine =>
  lineSaleIds(line).includes(saleId)
    ? line
    : { ...line, extraSaleIds: [...(line.extraSaleIds ?? []), saleId] };
