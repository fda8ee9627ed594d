import type { IsoTime } from "#core/db/records/ids";
import type { PurchaseOrder, PurchaseReceipt } from "#core/db/records/purchase";
import { hasRemainingToReceive } from "./orderLineRules";
import { receivedUnits } from "./orderReceptionRules";
import { isEditablePurchaseStatus } from "./orderStatusRules";

type Reception = Pick<PurchaseReceipt, "items" | "createdAt">;

/**
 * The order as its receipts have it. Several tills may each have received a part of it, or all of it twice. What it
 * already counts stays: that receipt can still be on its way. Every time is that of the last receipt, so that all devices
 * write the same.
 */
export function orderByReceipts(
  order: PurchaseOrder,
  receipts: readonly Reception[],
): PurchaseOrder {
  if (receipts.length === 0 || isEditablePurchaseStatus(order.status)) return order;

  const received = receivedUnits(receipts.flatMap(({ items }) => items));
  const lastAt = receipts.map(({ createdAt }) => createdAt).reduce(later);
  const counted: PurchaseOrder = {
    ...order,
    lines: order.lines.map((line) => {
      const units = received.get(line.productId) ?? 0;
      return units > (line.receivedQuantity ?? 0) ? { ...line, receivedQuantity: units } : line;
    }),
    updatedAt: later(order.updatedAt, lastAt),
  };
  if (order.status === "CANCELLED") return counted;
  if (hasRemainingToReceive(counted)) return { ...counted, status: "PARTIAL" };
  return { ...counted, status: "RECEIVED", receivedAt: later(order.receivedAt ?? lastAt, lastAt) };
}

const later = (one: IsoTime, other: IsoTime): IsoTime => (one > other ? one : other);
