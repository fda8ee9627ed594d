import { quantityLimitError } from "#catalog/itemLimitRules";
import { finiteOrZero, multiplyRounded } from "#core/db/money/numbers";
import { commaQuantityError, parseQuantityInput } from "#core/db/money/soles";
import type { PurchaseOrder } from "#core/db/records/purchase";

/** What a person decides about an order. */
export interface PurchaseOrderInput
  extends Pick<PurchaseOrder, "storeId" | "supplierId" | "lines"> {
  readonly expectedDate?: string | undefined;
  readonly notes?: string | undefined;
}

interface OrderedPack {
  readonly packSize: number;
  readonly packLabel: string;
  /** What the product is counted in. */
  readonly unit: string;
}

/** How many packs somebody typed. What has to be put right before it can be ordered counts as none. */
export function readOrderedPacks(
  text: string,
  { packSize, packLabel, unit }: OrderedPack,
): { readonly packs: number; readonly error?: string } {
  const packs = Math.max(0, finiteOrZero(parseQuantityInput(text, packLabel)));
  const error =
    commaQuantityError(text, packLabel) ??
    quantityLimitError(multiplyRounded(packs, packSize, 3), unit);
  return error ? { packs: 0, error } : { packs };
}

/** Throws what is wrong with it. */
export function validatePurchaseOrderInput({ supplierId, lines }: PurchaseOrderInput): void {
  if (!supplierId) throw new Error("Elige el proveedor.");
  if (lines.length === 0) throw new Error("El pedido no tiene productos.");
  for (const { quantity, unitCostCents } of lines) {
    if (!(quantity > 0)) throw new Error("Hay una cantidad que no es mayor que cero.");
    const tooMuch = quantityLimitError(quantity, "GR"); // there are no more of anything else either
    if (tooMuch) throw new Error(tooMuch);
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
