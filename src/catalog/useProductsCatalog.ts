import { useDeferredValue, useMemo, useState } from "react";
import { isBakery } from "#admin/stores/businessTypeRules";
import { useTillKeyboard } from "#app/scanner/useTillKeyboard";
import { useSession } from "#app/session";
import type { Product, RawMaterial } from "#core/db/records/product";
import {
  allCategories,
  catalogCategories,
  catalogTotals,
  filterCatalogProducts,
  filterRawMaterials,
} from "./catalogListRules";
import { filterByMenuFlag, hasMenuItems } from "./menuItemRules";
import { useBranchConsultation } from "./useBranchConsultation";

/** What the catalogue shows, on wide screens and on phones. It gets the frame's lists. */
export function useProductsCatalog(
  ownProducts: readonly Product[],
  ownMaterials: readonly RawMaterial[],
) {
  const { store, isReadOnly } = useSession();
  const branch = useBranchConsultation({ products: ownProducts, rawMaterials: ownMaterials });
  const { products, rawMaterials } = branch;

  const [wantsDishes, setWantsDishes] = useState(false);
  const hasDishes = useMemo(() => hasMenuItems(products), [products]);
  const showsDishes = wantsDishes && hasDishes;
  const inView = useMemo(() => filterByMenuFlag(products, showsDishes), [products, showsDishes]);
  const productList = useCatalogList(inView, filterCatalogProducts);
  useTillKeyboard({
    onScan(code) {
      productList.reset(); // or its category hides what was read
      productList.setSearch(code);
    },
  });

  return {
    branch,
    /** Only bakeries keep raw materials here. */
    isBakery: isBakery(store?.businessType),
    /** Nothing can be created, changed or deleted now. */
    isReadOnly: isReadOnly || branch.isOtherStore,
    /** Of the whole store, whatever is looked for. */
    totals: useMemo(() => catalogTotals(products), [products]),
    productList,
    materialList: useCatalogList(rawMaterials, filterRawMaterials),
    hasDishes,
    showsDishes,
    showDishes(wanted: boolean): void {
      setWantsDishes(wanted);
      productList.setCategory(allCategories);
    },
  };
}

/** Narrows a list down by a text and a category. */
function useCatalogList<Item extends Product | RawMaterial>(
  items: readonly Item[],
  filter: (items: readonly Item[], search: string, category: string) => Item[],
) {
  const [search, setSearch] = useState("");
  const [chosenCategory, setCategory] = useState(allCategories);
  const categories = useMemo(() => catalogCategories(items), [items]);
  // Another store may not have it, and the last product of a category can leave the list.
  const category = categories.includes(chosenCategory) ? chosenCategory : allCategories;
  const appliedSearch = useDeferredValue(search); // a long list may follow a little later than the field

  return {
    search,
    setSearch,
    categories,
    category,
    setCategory,
    found: useMemo(
      () => filter(items, appliedSearch, category),
      [items, filter, appliedSearch, category],
    ),
    reset(): void {
      setSearch("");
      setCategory(allCategories);
    },
  };
}

export type ProductsCatalog = ReturnType<typeof useProductsCatalog>;
