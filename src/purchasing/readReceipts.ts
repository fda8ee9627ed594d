import { inTimeOrder } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { hasRuc } from "./supplierInvoiceRules";
import { isRucOf, validRuc } from "./suppliers/supplierMatchRules";

const pieceLength = 400;

/** What a store received, the newest first. Read in pieces: years of invoices in one would hold up the screen. */
export async function readReceipts(
  { purchaseReceipts }: LocalDatabase,
  storeId: TenantId,
): Promise<PurchaseReceipt[]> {
  // They come in order, so that each piece is a range of ids. Other stores have some in it, too.
  const ids = await purchaseReceipts.where("tenantId").equals(storeId).primaryKeys();
  const receipts: PurchaseReceipt[] = [];
  for (let start = 0; start < ids.length; start += pieceLength) {
    const piece = ids.slice(start, start + pieceLength);
    const range = purchaseReceipts.where("id").between(piece[0], piece.at(-1), true, true);
    for (const receipt of await range.toArray()) {
      if (receipt.tenantId === storeId) receipts.push(receipt);
    }
  }
  return receipts.reverse().sort((a, b) => inTimeOrder(b.createdAt, a.createdAt));
}

/**
 * The same, each with a RUC as soon as its supplier has one in the list: new suppliers are typed in with the goods, by
 * their name alone.
 */
export async function readReceiptsWithRuc(
  db: LocalDatabase,
  storeId: TenantId,
): Promise<PurchaseReceipt[]> {
  const receipts = await readReceipts(db, storeId);
  const ids = receipts.flatMap((receipt) => (hasRuc(receipt) ? [] : (receipt.supplierId ?? [])));
  if (ids.length === 0) return receipts;
  const store = await db.tenants.get(storeId);
  const suppliers = await db.suppliers.bulkGet([...new Set(ids)]);
  const rucs = new Map(suppliers.map((supplier) => [supplier?.id, validRuc(supplier?.ruc)]));
  return receipts.map((receipt) => {
    const supplierRuc = rucs.get(receipt.supplierId);
    const isKept = hasRuc(receipt) || !supplierRuc || isRucOf(store, supplierRuc);
    return isKept ? receipt : { ...receipt, supplierRuc };
  });
}
