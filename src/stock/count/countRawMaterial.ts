/*
 * Sets the stock of one raw material to what was found and records the difference as an
 * adjustment. Reading, checking and both writes share one transaction, so an error leaves neither
 * the stock nor the adjustments changed. The adjustment is reckoned from the material as it was
 * read, before its stock was moved.
 */
import { quantityLimitError } from "#catalog/itemLimitRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import { multiplyRounded, roundTo, subtractRounded } from "#core/db/money/numbers";
import type { IsoTime, RawMaterialId, TenantId } from "#core/db/records/ids";
import type { RawMaterial } from "#core/db/records/product";
import type { StockAdjustment } from "#core/db/records/stock";
import { addUnits, withStockMoved } from "#core/db/stockMoveRules";
import { generateUuid } from "#core/uuid";
import type { CountReason } from "../countReasonRules";

export interface MaterialCount {
  readonly materialId: RawMaterialId;
  readonly storeId: TenantId;
  /** What there is now. */
  readonly found: number;
  /** The name of whoever says so. */
  readonly countedBy: string;
}

/** Brings the stock of a raw material in line with what was found, as a count does it for products. */
export async function countRawMaterial(
  db: LocalDatabase,
  { materialId, storeId, found, countedBy }: MaterialCount,
): Promise<void> {
  const { rawMaterials, stockAdjustments } = db;
  await db.transaction("rw", rawMaterials, stockAdjustments, async () => {
    const material = await rawMaterials.get(materialId);
    // A material that is gone yields undefined here, so it fails the same test as one of another
    // store.
    if (material?.tenantId !== storeId) {
      throw new Error("Este insumo ya no existe: lo eliminaron mientras lo contabas.");
    }
    // A negative number and NaN both fail the comparison with 0; finding exactly 0 is a valid
    // count.
    const error = countedMaterialError(found, material);
    if (error) throw new Error(error);
    // The stock move, the last count and the adjustment all carry this one time.
    const at = new Date().toISOString();
    // The stock is changed by a move: 7 found where the books have 9.5 moves it by -2.5. This is
    // written even when there is no difference, so the last count is kept anyway.
    await rawMaterials.put({
      ...withStockMoved(material, addUnits(found, -material.currentStock), at),
      lastCount: { id: generateUuid(), at, stock: roundTo(found, 4) },
    });
    const adjustment = materialAdjustment(material, found, countedBy, at);
    if (adjustment) await stockAdjustments.add(adjustment);
  });
}

/** Why there can't be so much of a raw material, or nothing. */
const countedMaterialError = (
  found: number,
  { unitOfMeasure }: Pick<RawMaterial, "unitOfMeasure">,
): string | undefined =>
  found >= 0 ? quantityLimitError(found, unitOfMeasure) : "Escribe cuánto hay, o 0 si no queda.";

const reason: CountReason = "OTRO";

/** What explains the difference, if there is one. */
function materialAdjustment(
  { id: itemId, tenantId, name, currentStock, unitOfMeasure, costPerUnit }: RawMaterial,
  found: number,
  countedBy: string,
  createdAt: IsoTime,
): StockAdjustment | undefined {
  // Both sides are rounded first: 0.235 found against 0.2345 in the books gives 0 and no
  // adjustment.
  const difference = subtractRounded(roundTo(found, 3), roundTo(currentStock, 3), 3);
  if (difference === 0) return undefined;
  // Quantity and cost are never negative because of the direction; a surplus is told apart by its
  // flag alone.
  const quantity = Math.abs(difference);
  return {
    id: generateUuid(),
    tenantId,
    itemType: "RAW_MATERIAL",
    itemId,
    itemName: name,
    quantity,
    unit: unitOfMeasure,
    reason,
    costImpact: multiplyRounded(quantity, costPerUnit, 2),
    authorizedBy: countedBy,
    ...(difference > 0 && { isSurplus: true }),
    createdAt,
  };
}
