import { nameKey } from "#catalog/nameRules";
import type { Product } from "#core/db/records/product";

/** The two choices that are neither a brand nor a supplier. */
export const filterAllValue = "__todas__";
export const filterNoneValue = "__sin__";

/** What was chosen, as long as the select has it: the last product of a brand can get another one. */
export const offeredFilter = (chosen: string, offered: readonly string[]): string =>
  offered.includes(chosen) || (chosen === filterNoneValue && offered.length > 0)
    ? chosen
    : filterAllValue;

export function matchesBrandFilter(brand: Product["brand"], filter: string): boolean {
  if (filter === filterAllValue) return true;
  return nameKey(brand) === (filter === filterNoneValue ? "" : nameKey(filter));
}

export function matchesSupplierFilter(supplierId: Product["supplierId"], filter: string): boolean {
  if (filter === filterAllValue) return true;
  return filter === filterNoneValue ? !supplierId : supplierId === filter;
}
