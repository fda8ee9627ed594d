import { addDays, limaDate } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import { centsToSoles } from "#core/db/money/cents";
import type { CashShift } from "#core/db/records/cashShift";
import type { IsoTime } from "#core/db/records/ids";
import type { OrderLine } from "#core/db/records/salon";
import { groupBy } from "#core/groupByRules";
import { quantityText } from "#salon/kitchen/stationRules";
import { orderedProductName, orderLineName } from "#salon/orders/orderCartRules";
import { linesAmountCents } from "#salon/orders/orderLineRules";
import { withVoidNames } from "#salon/orders/orderRecords";
import { orderLabel } from "#salon/shiftOrders/shiftOrderRules";
import type { DishVoid } from "./shiftDetailRules";

/**
 * What was taken off the store's accounts while a shift was open, or after it when no other one was: no sale and no count
 * tells of it. What took no supervisor, because neither a kitchen nor a pre-bill had it, was only corrected.
 */
export async function loadDishVoids(db: LocalDatabase, shift: CashShift): Promise<DishVoid[]> {
  const { tenantId, openedAt } = shift;
  const end = await endOfWatch(db, shift);
  const voided = await db.orderLines
    .where("[tenantId+voidedAt]")
    .between([tenantId, openedAt], [tenantId, end], true, true)
    .and((line) => line.voidAuthorizedBy !== undefined)
    .toArray();
  const lines = await withVoidNames(db, voided);
  const linesOf = groupBy(lines, ({ orderId }) => orderId);
  const orders = await db.openOrders
    .where("id")
    .anyOf([...linesOf.keys()])
    .toArray();
  const productIds = lines.map(({ productId }) => productId);
  const products = await db.products.where("id").anyOf(productIds).toArray();
  const productNames = new Map(products.map(({ id, name }) => [id, name]));
  const tables = await db.diningTables.where("tenantId").equals(tenantId).toArray();
  const tableLabels = new Map(tables.map(({ id, label }) => [id, label]));
  const dishText = (line: OrderLine) =>
    `${quantityText(line.quantity, line.measure)} x ${orderLineName(orderedProductName(line, productNames), line)}`;

  return orders.flatMap((order) =>
    [...groupBy(linesOf.get(order.id) ?? [], ({ voidedAt = "" }) => voidedAt)].map(
      ([voidedAt, together]) => ({
        id: `${order.id}-${voidedAt}`,
        voidedAt,
        account: orderLabel(order, tableLabels),
        isWholeAccount: order.status === "VOID" && order.closedAt === voidedAt,
        dishes: together.map(dishText),
        amount: centsToSoles(linesAmountCents(together)),
        reason: together[0]?.voidReason ?? "",
        voidedByName: together[0]?.voidedByName ?? "",
        authorizedByName: together[0]?.voidAuthorizedByName ?? "",
      }),
    ),
  );
}

/** Until when nobody else answers for what happens in the store. */
async function endOfWatch(
  { cashShifts }: LocalDatabase,
  { id, tenantId, closedAt }: CashShift,
): Promise<IsoTime> {
  if (!closedAt) return "\uffff";
  const ofStore = (shift: CashShift) => shift.tenantId === tenantId && shift.id !== id;
  const beside = await cashShifts
    .where("openedAt")
    .between(addDays(limaDate(closedAt), -31), closedAt, true, true)
    .and((shift) => ofStore(shift) && (shift.closedAt ?? "\uffff") > closedAt)
    .first();
  const next = await cashShifts.where("openedAt").above(closedAt).and(ofStore).first();
  return beside ? closedAt : (next?.openedAt ?? "\uffff");
}
