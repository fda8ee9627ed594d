import type { PurchaseReceipt } from "./records/purchase";
import type { AppMetaEntry } from "./records/syncBookkeeping";
import type { AnyRecord } from "./secretFields";

const prefix = "received-order:";

/**
 * What an order says of its receipts is worked out anew when one of them, or the order, has arrived from another device.
 * These notes name such orders; they belong in the transaction that stores the records.
 */
export function arrivedReceptionNotes(
  entity: string,
  records: readonly AnyRecord[],
): AppMetaEntry[] {
  const ids = records.flatMap((record) => orderIdIn(entity, record) ?? []);
  const updatedAt = new Date().toISOString();
  return [...new Set(ids)].map((id) => ({ key: prefix + id, value: id, updatedAt }));
}

function orderIdIn(entity: string, record: AnyRecord): string | undefined {
  if (entity === "purchaseOrders") return record.id;
  if (entity !== "purchaseReceipts") return undefined;
  return (record as Partial<PurchaseReceipt>).purchaseOrderId;
}

export const arrivedReceptionKeys = prefix;
