/*
 * Records at most one loss in a shift, either of a raw material or of something baked. Baked goods
 * come off the same shelf that sales draw from, so a piece thrown away can't be sold afterwards. A
 * raw material has no shelf here and leaves only its adjustment.
 */
import { countedUnit } from "#catalog/catalogScreen/stockTextRules";
import type { Product } from "#core/db/records/product";
import { wasteAdjustment } from "#stock/waste/wasteAdjustmentRules";
import { limaMoment, type WorkingShift } from "./storePast";

const reasonsOfBread = [
  "VENCIMIENTO",
  "VENCIMIENTO",
  "MUESTRA_DEGUSTACION",
  "DERRAME_MANIPULACION",
  "CONSUMO_INTERNO",
] as const;

/** Before the close, what nobody will buy any more is thrown away. Sometimes a raw material is lost. */
export function throwAway(working: WorkingShift): void {
  const { past, shift, day, today, closes, randomFor } = working;
  const { tenant, products, rawMaterials, recipes } = past.store;
  const random = randomFor("waste");
  // The chance is drawn before the day is looked at, so today uses up the same draw as other days
  // but goes on whatever it says.
  if (!random.chance(0.25) && day !== today) return;

  const common = {
    tenantId: tenant.id,
    notes: random.chance(0.3) ? "Revisado al cierre" : "",
    authorizedBy: shift.cashierName,
  };
  const keep = (request: Omit<Parameters<typeof wasteAdjustment>[0], keyof typeof common>) =>
    past.stockAdjustments.push(
      wasteAdjustment({ ...common, ...request }, random.uuid(), limaMoment(day, closes - 20)),
    );

  // A lost material takes the place of a product. It is measured in quarters of its unit: a draw
  // of 3 gives 0.75.
  if (random.chance(0.15)) {
    const material = random.pick(rawMaterials);
    if (!material) return;
    keep({
      itemType: "RAW_MATERIAL",
      selectedMaterial: material,
      selectedItemId: material.id,
      qty: random.whole(1, 8) / 4,
      currentUnit: material.unitOfMeasure,
      unitCost: material.costPerUnit,
      reason: random.pick(["ROTURA_DETERIORO", "VENCIMIENTO"]),
    });
    return;
  }
  const leftOf = ({ id }: Product) => past.shelf.get(id) ?? 0;
  const isBaked = ({ id }: Product) => recipes.some(({ productId }) => productId === id);
  const product = random.pick(products.filter((one) => isBaked(one) && leftOf(one) >= 1));
  if (!product) return;
  const left = leftOf(product);
  const most = product.price < 2 ? 5 : 1; // bread by the handful, cakes by the piece
  // Whole pieces, and no more than there are: with 3.4 left and a draw of 5, 3 go and 0.4 stays.
  const qty = Math.min(Math.floor(left), random.whole(1, most));
  past.shelf.set(product.id, left - qty);
  keep({
    itemType: "PRODUCT",
    selectedProduct: product,
    selectedItemId: product.id,
    qty,
    currentUnit: countedUnit(product.unit),
    unitCost: product.costPrice,
    reason: random.pick(reasonsOfBread),
  });
}
