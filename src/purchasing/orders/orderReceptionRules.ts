import { canManageStore } from "#admin/staff/roleRules";
import { divideRounded, multiplyRounded, sumRounded } from "#core/db/money/numbers";
import type { IsoTime, ProductId, SupplierId, TenantId } from "#core/db/records/ids";
import type { PurchaseOrder, PurchaseReceiptItem } from "#core/db/records/purchase";
import type { User } from "#core/db/records/user";
import {
  hasRemainingToReceive,
  linePackSize,
  remainingToReceive,
  unitsOfPacks,
} from "./orderLineRules";
import { isOpenForReception } from "./orderStatusRules";
import type { OrderReceivingRow } from "./priceJumpRules";

/**
 * Whether this person may receive the order while working for a store. The receipt of a store that somebody else answers
 * for would never get past his device, and the order would be closed without its goods.
 */
export const canReceiveOrder = (
  order: Pick<PurchaseOrder, "storeId" | "status" | "lines">,
  user: Pick<User, "role" | "tenantId" | "storeIds">,
  currentStoreId: TenantId,
): boolean =>
  (order.storeId === currentStoreId || canManageStore(user, order.storeId)) &&
  isOpenForReception(order.status) &&
  hasRemainingToReceive(order);

/** The order on its way that waits for some of these goods. Received without it, they stay on their way for ever. */
export function findOrderOfGoods(
  orders: readonly PurchaseOrder[],
  storeId: TenantId,
  supplierId: SupplierId | undefined,
  items: readonly PurchaseReceiptItem[],
): PurchaseOrder | undefined {
  const goods = receivedUnits(items);
  return orders.find(
    (order) =>
      order.storeId === storeId &&
      order.supplierId === supplierId &&
      isOpenForReception(order.status) &&
      order.lines.some((line) => goods.has(line.productId) && remainingToReceive(line) > 0),
  );
}

/** Base units that came of each product. */
export type ReceivedUnits = ReadonlyMap<ProductId, number>;

export function receivedUnits(items: readonly PurchaseReceiptItem[]): ReceivedUnits {
  const units = new Map<ProductId, number>();
  for (const { itemType, productId, quantity } of items) {
    if (itemType !== "PRODUCT" || !productId) continue;
    units.set(productId, sumRounded([units.get(productId) ?? 0, quantity], 3));
  }
  return units;
}

/** Throws why this can't be received from the order. What is weighed may come heavier than it was ordered. */
export function checkReceptionAgainstOrder(
  order: Pick<PurchaseOrder, "lines">,
  received: ReceivedUnits,
  onInvoice: ReceivedUnits,
  weighed: ReadonlySet<ProductId>,
): void {
  if (received.size === 0) throw new Error("No hay nada que recibir de esta orden.");
  for (const [productId, units] of received) {
    const line = order.lines.find((ordered) => ordered.productId === productId);
    if (!line) throw new Error("La recepcion trae un producto que no es de la orden.");
    if (!(units > 0 && (units <= remainingToReceive(line) || weighed.has(productId)))) {
      throw new Error("Lo recibido pasa de lo que falta llegar de la orden.");
    }
    if ((onInvoice.get(productId) ?? 0) !== units) {
      throw new Error("Las cantidades de la factura no coinciden con lo recibido.");
    }
  }
  if ([...onInvoice.keys()].some((productId) => !received.has(productId))) {
    throw new Error("La factura trae un producto que no es de la orden.");
  }
}

/** The order once these units are in. */
export function applyReceivedQuantities(
  order: PurchaseOrder,
  received: ReceivedUnits,
  now: IsoTime,
): PurchaseOrder {
  const lines = order.lines.map((line) => {
    const units = received.get(line.productId) ?? 0;
    if (!(units > 0)) return line;
    return { ...line, receivedQuantity: sumRounded([line.receivedQuantity ?? 0, units], 3) };
  });
  const updated = { ...order, lines, updatedAt: now };
  return hasRemainingToReceive(updated)
    ? { ...updated, status: "PARTIAL" }
    : { ...updated, status: "RECEIVED", receivedAt: now };
}

/** What a row of the order is on the receipt. */
export function buildReceptionLine(
  { line, productName, packs, invoiceCost }: OrderReceivingRow,
  unit: string,
): PurchaseReceiptItem {
  const packSize = linePackSize(line);
  return {
    itemType: "PRODUCT",
    productId: line.productId,
    productName,
    unitOfMeasure: unit,
    quantity: unitsOfPacks(line, packs),
    unitPrice: divideRounded(invoiceCost, packSize, 4),
    subtotal: multiplyRounded(invoiceCost, packs, 2),
    enteredQuantity: packs,
    enteredUnit: line.packLabel || unit,
  };
}
