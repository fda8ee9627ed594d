/*
 * Turns a request to write something off into the record that is kept of it, and works out how
 * many units that may take from stock. Both functions are pure: id and time are passed in, and
 * nothing here reads or changes a store. The recorded quantity is the requested one in full, while
 * unitsWasted caps what leaves stock: 5 wasted of 3 takes 3, and 1 wasted of -4 takes 0.
 */
import { multiplyRounded } from "#core/db/money/numbers";
import type { IsoTime, ProductId, RawMaterialId, TenantId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { StockAdjustment } from "#core/db/records/stock";

export interface WasteRequest {
  readonly tenantId: TenantId;
  readonly itemType: StockAdjustment["itemType"];
  readonly selectedProduct?: Product | undefined;
  readonly selectedMaterial?: RawMaterial | undefined;
  readonly selectedItemId: ProductId | RawMaterialId;
  readonly qty: number;
  readonly currentUnit: string;
  readonly unitCost: number;
  readonly reason: string;
  readonly notes: string;
  /** The name of whoever says so. */
  readonly authorizedBy: string;
}

/** What is kept of it. */
export function wasteAdjustment(
  request: WasteRequest,
  id: string,
  createdAt: IsoTime,
): StockAdjustment {
  const { itemType, selectedProduct, selectedMaterial } = request;
  // Notes of nothing but blanks trim down to an empty string, and the spread below then adds no
  // notes key at all.
  const notes = request.notes.trim();
  return {
    id,
    tenantId: request.tenantId,
    itemType,
    itemId: request.selectedItemId,
    itemName:
      itemType === "PRODUCT"
        ? (selectedProduct?.name ?? "Producto")
        : (selectedMaterial?.name ?? "Insumo"),
    quantity: request.qty,
    unit: request.currentUnit,
    reason: request.reason,
    costImpact: multiplyRounded(request.qty, request.unitCost, 2),
    ...(notes && { notes }),
    authorizedBy: request.authorizedBy,
    createdAt,
  };
}

/** What waste takes out of stock: nothing that it doesn't have. */
export const unitsWasted = (stock: number, wasted: number): number =>
  Math.min(wasted, Math.max(0, stock));
