/*
 * Takes the orders that arrival notes point to, gathers their receipts and lets orderByReceipts
 * work out each order anew. Only orders whose content changed are written back.
 */
import { ordersToCount, workOffArrivals } from "#core/db/arrivedRecords";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { stableHash } from "#core/db/stableHash";
import { orderByReceipts } from "./receivedOrderRules";

/** Works out what came in of the orders of which something arrived. Answers how many orders said otherwise. */
export function countReceivedOrders(db: LocalDatabase): Promise<number> {
  const { purchaseOrders, purchaseReceipts } = db;
  const tables = ["purchaseOrders", "purchaseReceipts"] as const;
  return workOffArrivals(db, ordersToCount, tables, async (ids) => {
    const orders = (await purchaseOrders.bulkGet(ids)).flatMap((order) => order ?? []);
    // Every id starts with an empty list, so an order without receipts passes through the rules
    // too.
    const receipts = new Map<string | undefined, PurchaseReceipt[]>(ids.map((id) => [id, []]));
    await purchaseReceipts
      .where("purchaseOrderId")
      .anyOf(ids)
      .each((receipt) => receipts.get(receipt.purchaseOrderId)?.push(receipt));

    // The rules may build a new object with the same content, so hashes are compared instead of
    // references. The index fits because map keeps the order.
    const counted = orders
      .map((order) => orderByReceipts(order, receipts.get(order.id) ?? []))
      .filter((order, index) => stableHash(order) !== stableHash(orders[index]));
    await purchaseOrders.bulkPut(counted);
    return counted.length;
  });
}
