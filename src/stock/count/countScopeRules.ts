/*
 * Decides which products a count covers, what it is called and whether its choice is finished. A
 * product is in scope by supplier id or by brand name, and a scope without either takes in
 * everything.
 */
import { nameKey } from "#catalog/nameRules";
import type { Product } from "#core/db/records/product";
import type { CountScope } from "#core/db/records/stock";

export const allItemsCountScope: CountScope = { kind: "ALL" };

export function matchesCountScope(product: Product, scope: CountScope): boolean {
  if (scope.kind === "ALL") return true;
  if (scope.kind === "SUPPLIER") return product.supplierId === scope.supplierId;
  const brand = nameKey(product.brand);
  // Without the first test, an empty brand in the scope would match each product that has no
  // brand.
  return brand !== "" && brand === nameKey(scope.brand);
}

export function countScopeTitle(scope: CountScope = allItemsCountScope): string {
  if (scope.kind === "BRAND") return `Conteo de marca ${scope.brand}`;
  return scope.kind === "SUPPLIER"
    ? `Conteo del proveedor ${scope.supplierName}`
    : "Conteo general";
}

/** Does it say which brand or supplier? */
export function isCountScopeComplete(scope: CountScope): boolean {
  if (scope.kind === "BRAND") return scope.brand.trim() !== "";
  return scope.kind === "ALL" || scope.supplierId !== "";
}
