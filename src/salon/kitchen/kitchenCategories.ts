/*
 * Reads a store's kitchens and questions, and carries category merges over to both. The rules
 * decide what changes; here only the changed records are written back, all with the caller's
 * timestamp. Reading and writing share the caller's transaction, so the lists can't change in
 * between.
 */
import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime } from "#core/db/records/ids";
import type { ModifierGroup, Station } from "#core/db/records/salon";
import type { Scope } from "#core/db/scopeRules";
import {
  type CategoryMerge,
  mergedCategoryList,
  mergeStationCategories,
} from "./categoryMoveRules";
import { sortedByName } from "./stationRules";

// Each runs inside a transaction of its caller over `stations` and `modifierGroups`.

export interface KitchenConfig {
  readonly stations: readonly Station[];
  readonly modifierGroups: readonly ModifierGroup[];
}

/** Active or not, by name. */
export async function loadKitchenConfig(
  db: LocalDatabase,
  { tenantId, storeId }: Scope,
): Promise<KitchenConfig> {
  const ofStore = [tenantId, storeId];
  const stations = await db.stations.where("[tenantId+storeId]").equals(ofStore).toArray();
  const groups = await db.modifierGroups.where("[tenantId+storeId]").equals(ofStore).toArray();
  return { stations: sortedByName(stations), modifierGroups: sortedByName(groups) };
}

/** Kitchens and questions follow the products into their new category. */
export async function moveKitchenCategories(
  db: LocalDatabase,
  scope: Scope,
  merges: readonly CategoryMerge[],
  updatedAt: IsoTime,
): Promise<void> {
  const config = await loadKitchenConfig(db, scope);
  // Only the kitchens that change come back, including one that loses a category because another
  // kitchen keeps it.
  const moved = mergeStationCategories(config.stations, merges);
  await db.stations.bulkPut(moved.map((station) => ({ ...station, updatedAt })));
  const groups = config.modifierGroups.flatMap((group) => {
    const categories = mergedCategoryList(group.categories, merges);
    // The same array comes back when no merge concerns the group, so comparing by identity is
    // enough. A copy there would give untouched groups a new updatedAt.
    return categories === group.categories ? [] : [{ ...group, categories, updatedAt }];
  });
  await db.modifierGroups.bulkPut(groups);
}
