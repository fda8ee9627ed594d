import {
  categoryMergeMap,
  distinctCategories,
  includesCategory,
  normalizeCategory,
} from "#catalog/categories/categoryRules";
import type { Station } from "#core/db/records/salon";
import { groupBy } from "#core/groupByRules";

/** Categories that become another one. */
export interface CategoryMerge {
  readonly to: string;
  readonly from: readonly string[];
}

/** The spellings of one category that should go, each to the one that most products use. */
export function repeatedSpellings(categories: readonly string[]): CategoryMerge[] {
  const targets = [...categoryMergeMap(categories)];
  const groups = groupBy(targets, ([, to]) => to);
  return [...groups].map(([to, merged]) => ({ to, from: merged.map(([from]) => from) }));
}

/** "bebidas" y "BEBIDAS" pasaron a "Bebidas" */
export const describeCategoryMerges = (merges: readonly CategoryMerge[]): string =>
  merges
    .map(({ from, to }) => `${from.map((name) => `"${name}"`).join(" y ")} pasaron a "${to}"`)
    .join("; ");

/** Without blanks, and without merges that change nothing. */
export const cleanMerges = (merges: readonly CategoryMerge[]): CategoryMerge[] =>
  merges
    .map(({ to, from }) => ({ to: to.trim(), from: from.filter((name) => name !== to) }))
    .filter(({ to, from }) => to && from.length > 0);

/** A kitchen's or group's list after the merges; the same list when they don't concern it. */
export function mergedCategoryList(
  categories: readonly string[],
  merges: readonly CategoryMerge[],
): readonly string[] {
  const isConcerned = merges.some(({ from }) =>
    categories.some((name) => includesCategory(from, name)),
  );
  if (!isConcerned) return categories;
  const renamed = merges.reduce<readonly string[]>(
    (list, { to, from }) => list.map((name) => (includesCategory(from, name) ? to : name)),
    categories,
  );
  return distinctCategories(renamed);
}

/**
 * The kitchens that change. When two of them would end with the same category, it stays with the one that had the
 * remaining spelling, else with the first.
 */
export function mergeStationCategories(
  stations: readonly Station[],
  merges: readonly CategoryMerge[],
): Station[] {
  const owners = new Map<string, Station>();
  const active = stations.filter((station) => station.active);
  const claim = (station: Station, category: string) => {
    const key = normalizeCategory(category);
    if (!owners.has(key)) owners.set(key, station);
  };
  for (const station of active)
    for (const category of station.categories) {
      if (merges.some(({ to }) => normalizeCategory(to) === normalizeCategory(category))) {
        claim(station, category);
      }
    }
  const merged = stations.map((station) => ({
    station,
    categories: mergedCategoryList(station.categories, merges),
  }));
  for (const { station, categories } of merged) {
    if (station.active) for (const category of categories) claim(station, category);
  }
  return merged.flatMap(({ station, categories }) => {
    const own = station.active
      ? categories.filter((category) => owners.get(normalizeCategory(category)) === station)
      : categories;
    const isChanged = own.length !== categories.length || categories !== station.categories;
    return isChanged ? [{ ...station, categories: own }] : [];
  });
}
