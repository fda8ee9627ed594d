import type { Product, RawMaterial } from "#core/db/records/product";

/** An optional field that is there but undefined was emptied by the person, and is removed. */
type Clearable<Fields> = {
  [Name in keyof Fields]: undefined extends Fields[Name] ? Fields[Name] | undefined : Fields[Name];
};

/** What forms never decide: the service sets it once, or stock operations move it. */
type ProtectedField =
  "id" | "tenantId" | "createdAt" | "currentStock" | "openingStock" | "lastCount" | "restockedAt";

const protectedFields: Readonly<Record<ProtectedField, true>> = {
  id: true,
  tenantId: true,
  createdAt: true,
  currentStock: true,
  openingStock: true,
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

/**
 * What a person changed while the form was open: only that is saved, for another device may have changed the rest
 * meanwhile. Both are what the form gives to be saved, when it was opened and now.
 */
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

export const changedMaterialFields = (
  opened: RawMaterialPayload,
  now: RawMaterialPayload,
): Partial<RawMaterialPayload> =>
  changedFields(opened, now, [["unitOfMeasure", "packageUnit", "packageSize"]]);

/** Fields of one group make sense only together: when one of them changed, all are given. */
function changedFields<Fields extends object>(
  opened: Fields,
  now: Fields,
  groups: readonly (readonly (keyof Fields)[])[],
): Partial<Fields> {
  const names = [...new Set([...Object.keys(opened), ...Object.keys(now)])] as (keyof Fields)[];
  const hasChanged = (name: keyof Fields) =>
    JSON.stringify(opened[name]) !== JSON.stringify(now[name]);
  const changed = names.flatMap((name) => {
    if (!hasChanged(name)) return [];
    return groups.find((group) => group.includes(name)) ?? [name];
  });
  return Object.fromEntries(changed.map((name) => [name, now[name]])) as Partial<Fields>;
}

export function withoutEmptied<Fields extends object>(fields: Clearable<Fields>): Fields {
  const filled = Object.entries(fields).filter(([, value]) => value !== undefined);
  return Object.fromEntries(filled) as Fields;
}
