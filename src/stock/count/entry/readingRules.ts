import { type BarcodeIndex, lookupBarcode } from "#catalog/barcodeIndexRules";
import type { Product } from "#core/db/records/product";
import type { CountScope } from "#core/db/records/stock";
import { matchesCountScope } from "../countScopeRules";

/** A product that was read, and how many units the code stands for. */
export interface Reading {
  readonly product: Product;
  readonly units: number;
}

/** What a code counts, or why it counts nothing here. */
export function readForCount(
  barcodes: BarcodeIndex,
  code: string,
  scope: CountScope,
): Reading | string {
  const found = lookupBarcode(barcodes, code);
  if (!found) return `No hay un producto con el código ${code}`;
  const { product, packaging } = found;
  if (!matchesCountScope(product, scope)) return `${product.name} no es de este conteo`;
  return { product, units: packaging?.unitsPerPackage || 1 };
}
