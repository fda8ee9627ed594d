import { inTimeOrder } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { PurchaseReceipt } from "#core/db/records/purchase";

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
