import { compareByName, isSameName, nameKey } from "../nameRules";

/** A category that the store uses, or that its line of business suggests. */
export interface CategoryUsage {
  readonly name: string;
  readonly productCount: number;
  readonly isSuggestion: boolean;
}

/**
 * The categories in use by name, then the suggestions that nobody uses or hid. `productCategories` has one entry for
 * each product.
 */
export function buildCategoryUsage(
  suggestions: readonly string[],
  productCategories: readonly (string | undefined)[],
  hidden: readonly string[],
): CategoryUsage[] {
  const suggested = new Set(suggestions.map(nameKey));
  const used = new Map<string, CategoryUsage>();
  for (const category of productCategories) {
    const key = nameKey(category);
    if (!category || !key) continue;
    const name = used.get(key)?.name ?? category.trim();
    const productCount = (used.get(key)?.productCount ?? 0) + 1;
    used.set(key, { name, productCount, isSuggestion: suggested.has(key) });
  }

  const isHidden = new Set(hidden.map(nameKey));
  const unused = suggestions.filter(
    (name) => !used.has(nameKey(name)) && !isHidden.has(nameKey(name)),
  );
  return [
    ...[...used.values()].sort(compareByName),
    ...unused.map((name) => ({ name, productCount: 0, isSuggestion: true })),
  ];
}

/** What stops a category from getting this name, or nothing. */
export function validateCategoryRename(
  currentName: string,
  newName: string,
  usage: readonly CategoryUsage[],
): string | undefined {
  const name = newName.trim();
  if (!name) return "Escribe el nombre de la categoria.";
  if (name.length > 40) return "Usa 40 letras como maximo.";
  if (name === currentName.trim()) return "Es el mismo nombre.";
  if (isSameName(name, currentName)) return undefined; // only its case, accents or blanks change
  const taken = usage.find((other) => isSameName(other.name, name));
  return taken
    ? `Ya existe "${taken.name}". Para juntarlas elimina esta y mueve sus productos alli.`
    : undefined;
}
