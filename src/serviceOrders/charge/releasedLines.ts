import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, UserId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { lineSaleIds, releaseLineFromSale } from "../lines/serviceLineRules";
import { buildServiceOrderEvent } from "../orders/serviceOrderRecords";

/** What the transaction around `releaseServiceLinesOfSale` covers. */
export const releasedLineTables = [
  "serviceOrders",
  "serviceOrderLines",
  "serviceOrderEvents",
] as const satisfies readonly (keyof LocalDatabase)[];

/** A cancelled sale no longer pays the lines of its repair: they can be charged again. */
export async function releaseServiceLinesOfSale(
  db: LocalDatabase,
  sale: Sale,
  actorId: UserId,
  now: IsoTime,
): Promise<void> {
  const order = sale.serviceOrderId && (await db.serviceOrders.get(sale.serviceOrderId));
  if (!order || order.tenantId !== sale.tenantId) return;
  const lines = await db.serviceOrderLines.where("orderId").equals(order.id).toArray();
  const released = lines
    .filter((line) => line.tenantId === sale.tenantId && lineSaleIds(line).includes(sale.id))
    .map((line) => releaseLineFromSale(line, sale.id, now));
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
