/*
 * Derives from the products and the kitchen configuration what the ordering screens need, and
 * derives it again when the minute clock moves on. The dated combos and promos apply to what is
 * offered, while the lookups by id are built from the plain product list.
 */
import { useMemo } from "react";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import { hasMenuItems } from "#catalog/menuItemRules";
import { limaDate } from "#core/calendar";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import { applyCombosAndPromos } from "#stock/comboStockRules";
import { useKitchenConfig } from "../kitchen/useKitchenConfig";
import type { Menu } from "./orderEntryRules";

/** What can be ordered this minute, and how the kitchens share it. */
export function useSalonMenu(products: readonly Product[]) {
  const now = useMinuteClock();
  const { stations, modifierGroups, isLoaded } = useKitchenConfig();
  return useMemo(() => {
    // One reading of the clock gives both the date in Lima and the moment, so the two can't
    // disagree around midnight.
    const offered = applyCombosAndPromos(products, limaDate(now), now);
    // Holds the products as they were passed in, not the offered ones; just the flag for the
    // kitchen is worked out from what is offered.
    const menu: Menu = {
      productsById: new Map<ProductId, Product>(products.map((product) => [product.id, product])),
      stations,
      onlyDishesToKitchen: hasMenuItems(offered),
    };
    const productNames = new Map<ProductId, string>(products.map(({ id, name }) => [id, name]));
    return { offered, menu, modifierGroups, productNames, isLoaded };
  }, [products, now, stations, modifierGroups, isLoaded]);
}

export type SalonMenu = ReturnType<typeof useSalonMenu>;
