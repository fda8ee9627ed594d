import type { LocalDatabase } from "#core/db/localDatabase";
import type { Soles } from "#core/db/money/cents";
import type { IsoTime, ProductId, TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { StoreTransfer } from "#core/db/records/transfer";
import { findSameProduct, shelvedCost, shelvedQuantity } from "./transferMatchRules";

interface TransferMovement {
  readonly productId: ProductId;
  readonly at: IsoTime;
  readonly kind: "TRANSFER_OUT" | "TRANSFER_CANCEL" | "TRANSFER_IN";
  readonly document: string;
  /** What came in is positive. */
  readonly quantity: number;
  readonly unitCost?: Soles;
  readonly setsCost?: true;
}

/** How transfers moved the stock of these products of a store: what it sent and got back, then what it received. */
export async function transferMovements(
  db: LocalDatabase,
  storeId: TenantId,
  products: readonly Product[],
): Promise<TransferMovement[]> {
  const ids = new Set(products.map(({ id }) => id));
  const sent = await db.storeTransfers.where({ originStoreId: storeId }).toArray();
  const received = await db.storeTransfers.where({ destinationStoreId: storeId }).toArray();
  return [
    ...sent.flatMap(sentMovements),
    ...received.flatMap((transfer) => receivedMovements(transfer, products)),
  ].filter(({ productId }) => ids.has(productId));
}

function sentMovements(transfer: StoreTransfer): TransferMovement[] {
  const { transferNumber: document, sentAt, status, cancelledAt = sentAt } = transfer;
  return transfer.items.flatMap(({ productId, quantitySent }): TransferMovement[] => {
    const item = { productId, document };
    const left = { ...item, at: sentAt, kind: "TRANSFER_OUT", quantity: -quantitySent } as const;
    if (status !== "CANCELADO") return [left];
    return [left, { ...item, at: cancelledAt, kind: "TRANSFER_CANCEL", quantity: quantitySent }];
  });
}

function receivedMovements(
  { transferNumber: document, receivedAt: at, items }: StoreTransfer,
  products: readonly Product[],
): TransferMovement[] {
  if (!at) return [];
  return items.flatMap((item) => {
    const quantity = shelvedQuantity(item);
    if (!(quantity > 0)) return [];
    // Receptions that don't say where it went only knew the very same product.
    const productId = item.shelvedProductId ?? findSameProduct(products, item)?.id;
    if (!productId) return [];
    const received = { productId, at, kind: "TRANSFER_IN", document, quantity } as const;
    return item.setsCost ? { ...received, unitCost: shelvedCost(item), setsCost: true } : received;
  });
}
