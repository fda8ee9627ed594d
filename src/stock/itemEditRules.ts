import { type Clearable, changedFields, withoutEmptied } from "#core/changedFieldsRules";
import type { IsoTime } from "#core/db/records/ids";
import type { Product, ProductUnit, RawMaterial } from "#core/db/records/product";
import type { Recipe } from "#core/db/records/production";

/** What forms never decide: the service sets it once, or stock operations move it. */
type ProtectedField =
  | "id"
  | "tenantId"
  | "createdAt"
  | "currentStock"
  | "openingStock"
  | "openingCost"
  | "costCorrections"
  | "lastCount"
  | "restockedAt";

const protectedFields: Readonly<Record<ProtectedField, true>> = {
  id: true,
  tenantId: true,
  createdAt: true,
  currentStock: true,
  openingStock: true,
  openingCost: true,
  costCorrections: true,
  lastCount: true,
  restockedAt: true,
};

type ServiceField = Exclude<ProtectedField, "currentStock"> | "updatedAt";

/** A whole form. Its stock counts only while the item is new. */
export type ProductPayload = Clearable<Omit<Product, ServiceField>>;
export type RawMaterialPayload = Clearable<Omit<RawMaterial, ServiceField>>;

/** `tenantId` may be named, as long as it is the item's own. */
export type ItemChanges<Item extends Product | RawMaterial> = Partial<
  Clearable<Omit<Item, Exclude<ProtectedField, "tenantId">>>
>;

/** The stored item with the changes on it. Its stock stays, however old the copy was that the form showed. */
export function applyChanges<Item extends Product | RawMaterial>(
  stored: Item,
  changes: ItemChanges<Item>,
): Item {
  const allowed = Object.entries(changes).filter(([field]) => !(field in protectedFields));
  return withoutEmptied<Item>({ ...stored, ...Object.fromEntries(allowed) } as Clearable<Item>);
}

/** A corrected cost holds from now on: what a closed month was worth stays. */
export const withCorrectedCost = (stored: Product, edited: Product, at: IsoTime): Product =>
  edited.costPrice === stored.costPrice
    ? edited
    : {
        ...edited,
        costCorrections: [...(stored.costCorrections ?? []), { at, unitCost: edited.costPrice }],
      };

export function changedProductFields(
  opened: ProductPayload,
  now: ProductPayload,
): Partial<ProductPayload> {
  const isSoldInSizes = [opened, now].some(({ saleMode }) => saleMode === "SIZES");
  const waysToSell = ["unit", "saleMode", "allowFractionalSale", "packagings"] as const;
  return changedFields(opened, now, [
    isSoldInSizes ? [...waysToSell, "price"] : waysToSell,
    ["priceUSD", "currency"],
  ]);
}

/**
 * Why a raw material can't be counted in another unit. Stock travels as differences, and recipes hold quantities: nothing
 * could convert them on every device.
 */
export function otherUnitError(
  { id, unitOfMeasure, currentStock }: RawMaterial,
  unit: RawMaterial["unitOfMeasure"],
  recipes: readonly Recipe[],
): string | undefined {
  const isInRecipe = recipes.some(({ ingredients }) =>
    ingredients.some(({ rawMaterialId }) => rawMaterialId === id),
  );
  if (unit === unitOfMeasure || (currentStock === 0 && !isInRecipe)) return undefined;
  return otherUnitText(
    "insumo",
    unitOfMeasure,
    isInRecipe ? "está en una receta" : "tiene stock",
    unit,
  );
}

/** The same for a product with stock: 11 kilos would become 11 grams. Any other unit may have been wrong from the start. */
export function otherProductUnitError(
  stored: Pick<Product, "unit" | "currentStock">,
  unit: ProductUnit,
): string | undefined {
  const isSameWeight = [stored.unit, unit].sort().join() === "GR,KG";
  return isSameWeight && stored.currentStock !== 0
    ? otherUnitText("producto", stored.unit, "tiene stock", unit)
    : undefined;
}

const otherUnitText = (what: string, stored: string, reason: string, unit: string): string =>
  `Este ${what} va en ${stored} y ${reason}. Para usar ${unit}, crea otro ${what} con esa unidad.`;

export const changedMaterialFields = (
  opened: RawMaterialPayload,
  now: RawMaterialPayload,
): Partial<RawMaterialPayload> =>
  changedFields(opened, now, [["unitOfMeasure", "packageUnit", "packageSize"]]);
