import { useMemo } from "react";
import { listMenuCategories, withDefaultMenuCategories } from "#catalog/menuItemRules";
import type { Product } from "#core/db/records/product";

/** The categories of all products, then the usual ones of a menu that are missing. */
export const useOfferedCategories = (products: readonly Product[]): readonly string[] =>
  useMemo(() => withDefaultMenuCategories(listMenuCategories(products)), [products]);
