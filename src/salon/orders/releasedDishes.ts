import { limaDate } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { OpenOrder } from "#core/db/records/salon";
import { groupBy } from "#core/groupByRules";
import { withoutVoidedSale } from "#pos/sales/chargedLineRules";
import { isLiveOrder, transitionOrder } from "./openOrderRules";

/** What the transaction around `releaseDishesOfSale` covers. */
export const releasedDishTables = [
  "openOrders",
  "orderLines",
] as const satisfies readonly (keyof LocalDatabase)[];

/**
 * A voided sale no longer pays its dishes. An account that was closed today, or earlier in the same evening, opens again,
 * so that they can be charged anew; nobody asks those guests for their money later.
 */
export async function releaseDishesOfSale(
  db: LocalDatabase,
  { id: saleId, tenantId }: Sale,
  now: IsoTime,
): Promise<void> {
  const { openOrders, orderLines } = db;
  const charged = await orderLines
    .where("saleId")
    .equals(saleId)
    .or("extraSaleIds")
    .equals(saleId)
    .toArray();
  const own = charged.filter((line) => line.tenantId === tenantId);
  for (const [orderId, lines] of groupBy(own, ({ orderId }) => orderId)) {
    const order = await openOrders.get(orderId);
    if (!order || !canBeOwedAgain(order, now)) continue;
    const released = lines.map((line) => withoutVoidedSale(line, saleId, now));
    await orderLines.bulkPut(released);
    if (isLiveOrder(order) || released.every((line) => line.saleId)) continue;
    await openOrders.put({ ...transitionOrder(order, "OPEN", now), reopenedAt: now });
  }
}

const canBeOwedAgain = (order: OpenOrder, now: IsoTime): boolean =>
  isLiveOrder(order) ||
  (order.status === "CLOSED" && wasThisEvening(order.closedAt ?? order.updatedAt, now));

const eveningMs = 12 * 3_600_000;

const wasThisEvening = (time: IsoTime, now: IsoTime): boolean =>
  limaDate(time) === limaDate(now) || Date.parse(now) - Date.parse(time) <= eveningMs;
