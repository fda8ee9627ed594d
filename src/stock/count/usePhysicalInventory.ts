/*
 * Joins the store's stocked products with a running count, offers the filtered list for the screen
 * and ends the count. The entries live in the running count outside React, and the hook subscribes
 * to it; scope, search and filters only narrow what is derived from them. Finishing works on all
 * items in scope, whatever the filters hide. It brings the items in line with the books, waits for
 * pending writes, checks them, may ask about uncounted products, and only then finalizes and
 * starts afresh.
 */
import {
  useDeferredValue,
  useEffect,
  useEffectEvent,
  useMemo,
  useState,
  useSyncExternalStore,
} from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useAction } from "#app/widgets/useAction";
import { allCategories, catalogCategories, filterCatalogProducts } from "#catalog/catalogListRules";
import { isStocked } from "#catalog/menuItemRules";
import type { Product } from "#core/db/records/product";
import type { PhysicalInventorySession } from "#core/db/records/stock";
import { useBrandSupplierFilters } from "../filters/useBrandSupplierFilters";
import { countFigures, mistypedCountError, rememberCountItems } from "./countRules";
import { matchesCountScope } from "./countScopeRules";
import type { RunningCount } from "./runningCount";

/** The store's products next to what was counted of them. */
export function usePhysicalInventory(
  storeProducts: readonly Product[],
  count: RunningCount,
  onFinished: (session: PhysicalInventorySession) => void,
) {
  const { user, store } = useSession();
  // React compares snapshots by identity. This works because the running count replaces its state
  // object on each change and returns the same one in between.
  const { details, entries, isLosing } = useSyncExternalStore(count.subscribe, count.state);
  const { scope } = details;
  const products = useMemo(() => storeProducts.filter(isStocked), [storeProducts]);
  const scopedProducts = useMemo(
    () => products.filter((product) => matchesCountScope(product, scope)),
    [products, scope],
  );
  // The function is passed as an initializer, so React calls it on mount and keeps what it
  // returns. Each mounted hook thus has its own itemsOf, which stays the same between renders.
  const [itemsOf] = useState(rememberCountItems);
  const items = useMemo(() => itemsOf(scopedProducts, entries), [itemsOf, scopedProducts, entries]);

  const filters = useBrandSupplierFilters(products);
  const [searchQuery, setSearchQuery] = useState("");
  const categories = useMemo(() => catalogCategories(products), [products]);
  const [chosenCategory, setSelectedCategory] = useState(allCategories);
  // The last product of a category can leave the list.
  const selectedCategory = categories.includes(chosenCategory) ? chosenCategory : allCategories;
  const [filterDiscrepancyOnly, setFilterDiscrepancyOnly] = useState(false);
  const search = useDeferredValue(searchQuery); // a long list may follow a little later than the field
  // Membership is tested by object identity, so the products in the items must be the very objects
  // filtered here. The set spares a search through the list for each item.
  const found = useMemo(
    () => new Set(filterCatalogProducts(scopedProducts, search, selectedCategory)),
    [scopedProducts, search, selectedCategory],
  );

  /** How many products would stay uncounted: asked about before the count ends. */
  const [leftOut, setLeftOut] = useState(0);
  const finalize = useAction<[isConfirmed?: boolean]>(async (isConfirmed) => {
    setLeftOut(0);
    if (!store) throw new Error("Los datos de esta tienda todavía no llegaron a este equipo.");
    // The checks below must use this result and not the items of the render: the books may have
    // changed a system stock, and with it the difference and the need for a reason.
    const countedItems = await count.followBooks(items);
    // Following the books can itself write entries, so the wait comes after it. A failed write
    // doesn't stop the finish here, since the running count catches it and reports it as isLosing.
    await count.kept();
    const mistyped = mistypedCountError(countedItems);
    if (mistyped) throw new Error(mistyped);
    const { withoutReason } = countFigures(countedItems);
    if (withoutReason > 0) {
      throw new Error(
        `Hay ${withoutReason} artículos con diferencias de conteo que requieren un Motivo de Justificación antes de aplicar los ajustes.`,
      );
    }
    const uncounted = countedItems.filter(({ entry }) => !entry).length;
    // The question is asked only when part of the scope is uncounted: with 3 of 40 left out, the
    // action stops and leftOut becomes 3. Calling finalize again with true skips the question but
    // repeats all the checks before it. When nothing at all was counted, no question is raised
    // here.
    if (!isConfirmed && uncounted > 0 && uncounted < countedItems.length) {
      setLeftOut(uncounted);
      return;
    }
    const session = await serviceRegistry.inventory.finalizePhysicalInventorySession({
      currentTenant: store,
      currentUser: user,
      sessionAuditorName: details.auditorName,
      countItemsSummary: countedItems,
      scope,
      notes: details.notes,
    });
    // The entries are cleared only after finalizing has succeeded; a failure before this leaves
    // them in place for another try. Without an argument the details, such as scope and auditor,
    // carry over.
    count.start();
    onFinished(session);
  }, "Error al finalizar la sesión de inventario.");

  // The effect event lets the effect below call the current clearError without depending on it, so
  // the message goes away when the entries change and not on each render.
  const forgetFailure = useEffectEvent(finalize.clearError);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever goes on counting puts it right.
  useEffect(() => forgetFailure(), [entries]);

  return {
    count,
    /** What can be counted, whatever the scope. */
    products,
    scope,
    items,
    /** How many products somebody has counted so far. */
    countedCount: entries.size,
    isLosing,
    finalize,
    leftOut,
    // Zero means that no question is open, so this closes it and leaves the entries untouched.
    goOnCounting: () => setLeftOut(0),

    filteredItems: items.filter(
      ({ product, difference }) =>
        found.has(product) &&
        (!filterDiscrepancyOnly || difference !== 0) &&
        filters.matches(product),
    ),
    /** The search and the filters behind the list. */
    listKey: [
      search,
      selectedCategory,
      filterDiscrepancyOnly,
      filters.brandFilter,
      filters.supplierFilter,
    ].join("\n"),
    filters,
    categories,
    searchQuery,
    setSearchQuery,
    selectedCategory,
    setSelectedCategory,
    filterDiscrepancyOnly,
    setFilterDiscrepancyOnly,
  };
}

export type PhysicalInventory = ReturnType<typeof usePhysicalInventory>;
