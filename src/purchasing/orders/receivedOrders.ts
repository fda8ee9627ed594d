import { arrivedReceptionKeys } from "#core/db/arrivedReceptions";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { stableHash } from "#core/db/stableHash";
import { orderByReceipts } from "./receivedOrderRules";

/** A new device gets years of orders at once, and the screen must still answer. */
const ordersAtOnce = 100;

/** Works out what came in of the orders of which something arrived. Answers how many orders said otherwise. */
export async function countReceivedOrders(db: LocalDatabase): Promise<number> {
  const keys = await db.appMeta.where("key").startsWith(arrivedReceptionKeys).primaryKeys();
  let corrected = 0;
  for (let start = 0; start < keys.length; start += ordersAtOnce) {
    corrected += await countSome(db, keys.slice(start, start + ordersAtOnce));
  }
  return corrected;
}

function countSome(db: LocalDatabase, keys: string[]): Promise<number> {
  const { appMeta, purchaseOrders, purchaseReceipts } = db;
  return db.transaction("rw", appMeta, purchaseOrders, purchaseReceipts, async () => {
    const notes = (await appMeta.bulkGet(keys)).flatMap((note) => note ?? []);
    const ids = notes.map(({ value }) => value);
    const orders = (await purchaseOrders.bulkGet(ids)).flatMap((order) => order ?? []);
    const receipts = new Map<string | undefined, PurchaseReceipt[]>(ids.map((id) => [id, []]));
    await purchaseReceipts
      .where("purchaseOrderId")
      .anyOf(ids)
      .each((receipt) => receipts.get(receipt.purchaseOrderId)?.push(receipt));

    const counted = orders
      .map((order) => orderByReceipts(order, receipts.get(order.id) ?? []))
      .filter((order, index) => stableHash(order) !== stableHash(orders[index]));
    await purchaseOrders.bulkPut(counted);
    await appMeta.bulkDelete(keys);
    return counted.length;
  });
}
