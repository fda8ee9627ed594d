import type { ProductId, RawMaterialId } from "#core/db/records/ids";
import type { ChosenItem } from "#core/db/records/invoiceScan";
import type { Packaging, Product, RawMaterial } from "#core/db/records/product";
import { unitOf } from "#purchasing/reception/entryUnitRules";
import { rawMaterialPackageInfo } from "#purchasing/reception/rawMaterialPackageRules";

/** Something of the store that a supplier can bring. */
export interface CatalogItem {
  readonly itemType: ChosenItem["itemType"];
  readonly id: ProductId | RawMaterialId;
  readonly name: string;
  readonly baseUnit: string;
  readonly currentStock: number;
  /** Of one base unit, in soles. */
  readonly usualCost: number;
  /** Only of products. */
  readonly brand?: string;
  readonly barcode?: string;
  readonly packagings?: readonly Packaging[];
  /** Only of raw materials: the sack or the box in which it comes. */
  readonly ownPack?: { readonly unit: string; readonly size: number };
}

export const catalogItemKey = ({ itemType, id }: Pick<CatalogItem, "itemType" | "id">): string =>
  `${itemType}:${id}`;

/** Packs are made in the store: nobody delivers them. */
export const toCatalogItems = (
  products: readonly Product[],
  rawMaterials: readonly RawMaterial[],
): CatalogItem[] => [
  ...products.filter(({ combo }) => !combo).map(productItem),
  ...rawMaterials.map(rawMaterialItem),
];

export const productItem = (product: Product): CatalogItem => ({
  itemType: "PRODUCT",
  id: product.id,
  name: product.name,
  baseUnit: unitOf(product),
  currentStock: product.currentStock,
  usualCost: product.costPrice,
  brand: product.brand ?? "",
  barcode: product.barcode ?? "",
  packagings: product.packagings ?? [],
});

export function rawMaterialItem(material: RawMaterial): CatalogItem {
  const { packageUnit, packageSize } = rawMaterialPackageInfo(material);
  return {
    itemType: "RAW_MATERIAL",
    id: material.id,
    name: material.name,
    baseUnit: material.unitOfMeasure,
    currentStock: material.currentStock,
    usualCost: material.costPerUnit,
    ...(packageSize > 1 && { ownPack: { unit: packageUnit, size: packageSize } }),
  };
}
