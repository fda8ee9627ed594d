import type { PurchaseOrder } from "#core/db/records/purchase";

/** What a person decides about an order. */
export interface PurchaseOrderInput
  extends Pick<PurchaseOrder, "storeId" | "supplierId" | "lines"> {
  readonly expectedDate?: string | undefined;
  readonly notes?: string | undefined;
}

/** Throws what is wrong with it. */
export function validatePurchaseOrderInput({ supplierId, lines }: PurchaseOrderInput): void {
  if (!supplierId) throw new Error("Elige el proveedor.");
  if (lines.length === 0) throw new Error("El pedido no tiene productos.");
  for (const { quantity, unitCostCents } of lines) {
    if (!(quantity > 0)) throw new Error("Hay una cantidad que no es mayor que cero.");
    if (!Number.isSafeInteger(unitCostCents) || unitCostCents < 0) {
      throw new Error("Hay un precio invalido.");
    }
  }
}

type OrderContent = Pick<PurchaseOrderInput, "lines" | "expectedDate" | "notes">;

/** The order with this content. A day or notes that are missing are taken off it. */
export function withOrderContent<Order extends Partial<PurchaseOrder>>(
  order: Order,
  { lines, expectedDate, notes }: OrderContent,
): Omit<Order, keyof OrderContent> & Pick<PurchaseOrder, keyof OrderContent> {
  const { lines: _lines, expectedDate: _day, notes: _notes, ...kept } = order;
  return { ...kept, lines, ...(expectedDate && { expectedDate }), ...(notes && { notes }) };
}

/** The number after the highest one. Two devices may give one twice: nothing rests on it. */
export function nextPurchaseOrderNumber(
  orders: readonly Pick<PurchaseOrder, "orderNumber">[],
): string {
  const highest = orders.reduce((most, { orderNumber }) => {
    const digits = /^OC-(\d+)$/.exec(orderNumber)?.[1];
    return Math.max(most, Number(digits ?? 0));
  }, 0);
  return formatPurchaseOrderNumber(highest + 1);
}

export const formatPurchaseOrderNumber = (count: number): string =>
  `OC-${String(count).padStart(6, "0")}`;
