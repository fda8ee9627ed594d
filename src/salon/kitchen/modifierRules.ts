import { normalizeCategory } from "#catalog/categories/categoryRules";
import { multiplyCents } from "#core/db/money/cents";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { LineModifier, ModifierGroup, ModifierOption } from "#core/db/records/salon";

/** The chosen options, by group. */
export type ModifierSelection = ReadonlyMap<string, readonly string[]>;

const maxNameLength = 60;
export const maxNoteLength = 120;

const isNameValid = (name: string): boolean =>
  name.trim().length > 0 && name.trim().length <= maxNameLength;

/** What is wrong with a group, or nothing. */
export function validateModifierGroup(group: ModifierGroup): string | null {
  const { name, options, min, max } = group;
  if (!isNameValid(name)) return `El grupo necesita un nombre de hasta ${maxNameLength} caracteres`;
  if (options.length === 0) return "El grupo necesita al menos una opcion";
  for (const option of options) {
    const problem = validateModifierOption(option);
    if (problem) return problem;
  }
  const names = options.map((option) => option.name.trim().toLowerCase());
  if (new Set(names).size < names.length) return "Hay opciones repetidas en el grupo";
  if (!Number.isInteger(min) || !Number.isInteger(max)) {
    return "El minimo y el maximo son numeros enteros";
  }
  if (min < 0) return "El minimo no puede ser negativo";
  if (max < 1) return "El maximo es 1 o mas";
  if (min > max) return "El minimo no puede pasar al maximo";
  return max > options.length ? "El maximo no puede pasar de la cantidad de opciones" : null;
}

export function validateModifierOption({ name, priceDeltaCents }: ModifierOption): string | null {
  if (!isNameValid(name)) {
    return `Cada opcion necesita un nombre de hasta ${maxNameLength} caracteres`;
  }
  return Number.isSafeInteger(priceDeltaCents) ? null : `Recargo invalido en ${name}`;
}

/** The questions that go with a product. */
export function groupsForProduct(
  groups: readonly ModifierGroup[],
  { id, category }: Pick<Product, "id" | "category">,
): ModifierGroup[] {
  const key = normalizeCategory(category);
  return groups.filter(
    ({ active, options, productIds, categories }) =>
      active &&
      options.length > 0 &&
      (productIds.includes(id) || categories.some((own) => normalizeCategory(own) === key)),
  );
}

/** A question as it is asked for a dish, or for one that a combo consists of. */
export interface DishQuestion extends ModifierGroup {
  readonly partName?: string;
}

/** The questions that go with a dish, then what nobody can cook the parts of a combo without. */
export const questionsFor = (
  groups: readonly ModifierGroup[],
  product: Pick<Product, "id" | "category" | "combo">,
  productsById: ReadonlyMap<ProductId, Product>,
): DishQuestion[] => [
  ...groupsForProduct(groups, product),
  ...(product.combo?.components ?? []).flatMap(({ productId, quantity }) => {
    const part = productsById.get(productId);
    const asked = part ? groupsForProduct(groups, part).filter(({ min }) => min > 0) : [];
    return part ? asked.map((group) => askedOfPart(group, part, quantity)) : [];
  }),
];

/** Two dishes with an extra cost it twice. */
const askedOfPart = (
  group: ModifierGroup,
  { id, name }: Product,
  quantity: number,
): DishQuestion => ({
  ...group,
  id: `${id}:${group.id}`,
  name: `${group.name} de ${name}`,
  partName: name,
  options: group.options.map((option) => ({
    ...option,
    priceDeltaCents: multiplyCents(option.priceDeltaCents, quantity),
  })),
});

/** The answer as the line keeps it: "Término medio", of a combo's part "Lomo saltado: término medio". */
export function answerName(
  { partName }: Pick<DishQuestion, "partName">,
  { name }: Pick<ModifierOption, "name">,
): string {
  if (!partName) return name;
  const rest = name.slice(1);
  const isPlain = rest === rest.toLowerCase(); // "BBQ" and "Inca Kola" stay as they are
  return `${partName}: ${isPlain ? name.charAt(0).toLowerCase() + rest : name}`;
}

type Bounds = Pick<ModifierGroup, "min" | "max">;

/** "Elige de 1 a 2" */
export function modifierRuleText({ min, max }: Bounds): string {
  if (min === max) return `Elige ${max}`;
  return min === 0 ? `Elige hasta ${max}` : `Elige de ${min} a ${max}`;
}

/** The choice after a press on an option. Where one is allowed, another takes its place. */
export function toggleOption(
  selection: ModifierSelection,
  { id, max }: Pick<ModifierGroup, "id" | "max">,
  optionId: string,
): ModifierSelection {
  const chosen = selection.get(id) ?? [];
  const others = chosen.filter((other) => other !== optionId);
  const isTakenBack = others.length < chosen.length;
  const kept = max === 1 ? [] : chosen;
  const isFull = kept.length >= max;
  const next = isTakenBack ? others : isFull ? kept : [...kept, optionId];
  return new Map(selection).set(id, next);
}

/** What is wrong with the choice in a group, or nothing. */
export function selectionError(group: ModifierGroup, optionIds: readonly string[]): string | null {
  const { name, min, max, options } = group;
  const chosen = new Set(optionIds);
  const isKnown = (id: string) => options.some((option) => option.id === id);
  if (![...chosen].every(isKnown)) return `${name}: opcion que no existe`;
  if (chosen.size < min) return `${name}: ${modifierRuleText(group).toLowerCase()}`;
  return chosen.size > max ? `${name}: elige como maximo ${max}` : null;
}

export function firstSelectionError(
  groups: readonly ModifierGroup[],
  selection: ModifierSelection,
): string | null {
  for (const group of groups) {
    const problem = selectionError(group, selection.get(group.id) ?? []);
    if (problem) return problem;
  }
  return null;
}

/** The chosen options as the line keeps them. */
export function selectedModifiers(
  groups: readonly DishQuestion[],
  selection: ModifierSelection,
): LineModifier[] {
  const problem = firstSelectionError(groups, selection);
  if (problem) throw new Error(problem);
  return groups.flatMap((group) =>
    group.options
      .filter(({ id }) => selection.get(group.id)?.includes(id))
      .map((option) => ({
        name: answerName(group, option),
        priceDeltaCents: option.priceDeltaCents,
      })),
  );
}

/** What the kitchen should know, on one line. */
export function normalizeLineNote(text: string): string | undefined {
  const note = text.trim().replace(/\s+/g, " ");
  if (note.length > maxNoteLength) {
    throw new Error(`La nota admite hasta ${maxNoteLength} caracteres`);
  }
  return note || undefined;
}
