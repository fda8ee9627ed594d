import { normalizeCategory } from "#catalog/categories/categoryRules";
import { isDish } from "#catalog/menuItemRules";
import { compareByName, compareTexts } from "#catalog/nameRules";
import type { Soles } from "#core/db/money/cents";
import { formatFixed, parseNumberInput, roundTo } from "#core/db/money/numbers";
import { commaThousandsError, parseQuantityInput } from "#core/db/money/soles";
import type { ProductId } from "#core/db/records/ids";
import type { Combo, ComboComponent, Product, SaleWindow } from "#core/db/records/product";
import { searchText } from "#core/searchText";
import { validateSchedule } from "#stock/scheduleRules";
import {
  defaultScheduleWindow,
  type ScheduleWindow,
  scheduleFromWindow,
  windowFromSchedule,
} from "./scheduleFormRules";

/** A combo of the menu as somebody edits it. */
export interface MenuComboForm {
  readonly name: string;
  readonly price: string;
  readonly parts: readonly ComboPartRow[];
  readonly window: ScheduleWindow;
  readonly isActive: boolean;
}

export interface ComboPartRow {
  readonly productId: ProductId;
  readonly quantity: string;
}

export const menuComboMinParts = 2;
export const menuComboMaxParts = 5;

export const newMenuComboForm: MenuComboForm = {
  name: "",
  price: "",
  parts: [],
  window: defaultScheduleWindow,
  isActive: true,
};

export const menuComboFormOf = ({ name, price, combo }: Product): MenuComboForm => ({
  name,
  price: formatFixed(price, 2),
  parts: (combo?.components ?? []).map(({ productId, quantity }) => ({
    productId,
    quantity: String(quantity),
  })),
  window: windowFromSchedule(combo),
  isActive: combo?.isActive ?? true,
});

const typedPrice = (text: string): Soles => roundTo(parseNumberInput(text), 2);

/** The first thing that is wrong with the form, or nothing. */
export function validateMenuCombo({
  name,
  price,
  parts,
  window,
}: MenuComboForm): string | undefined {
  if (!name.trim()) return "El combo necesita un nombre.";
  const thousands = commaThousandsError(price);
  if (thousands) return thousands;
  if (!(typedPrice(price) > 0)) return "El precio del combo debe ser mayor a cero.";
  if (parts.length < menuComboMinParts || parts.length > menuComboMaxParts) {
    return `Un combo lleva entre ${menuComboMinParts} y ${menuComboMaxParts} platos o productos.`;
  }
  if (new Set(parts.map(({ productId }) => productId)).size < parts.length) {
    return "No repitas un plato; sube su cantidad.";
  }
  const quantities = parts.map(({ quantity }) => parseQuantityInput(quantity));
  if (!quantities.every((quantity) => Number.isInteger(quantity) && quantity >= 1)) {
    return "Las cantidades van en número entero, por ejemplo 1.";
  }
  return validateSchedule(scheduleFromWindow(window));
}

interface MenuComboDefinition extends SaleWindow, Pick<Combo, "isActive"> {
  readonly name: string;
  readonly promoPrice: Soles;
  readonly components: readonly ComboComponent[];
}

export const menuComboDefinition = (form: MenuComboForm): MenuComboDefinition => ({
  ...scheduleFromWindow(form.window),
  name: form.name.trim(),
  promoPrice: typedPrice(form.price),
  components: form.parts.map(({ productId, quantity }) => ({
    productId,
    quantity: parseNumberInput(quantity),
  })),
  isActive: form.isActive,
});

/** "MENUEJECUT-7F3A" */
export function menuComboSku(name: string, randomId: string): string {
  const letters = name.normalize("NFD").replace(/[^A-Za-z0-9]/g, "");
  return `${letters.slice(0, 10).toUpperCase() || "COMBO"}-${randomId.slice(0, 4).toUpperCase()}`;
}

/** One more of a product, or a new part with one. */
export function addComboPart(
  parts: readonly ComboPartRow[],
  productId: ProductId,
): readonly ComboPartRow[] {
  if (parts.some((part) => part.productId === productId)) return stepPart(parts, productId, 1);
  return parts.length < menuComboMaxParts ? [...parts, { productId, quantity: "1" }] : parts;
}

export const stepPart = (
  parts: readonly ComboPartRow[],
  productId: ProductId,
  step: number,
): readonly ComboPartRow[] =>
  parts.map((part) => {
    if (part.productId !== productId) return part;
    const typed = Math.trunc(parseNumberInput(part.quantity)) || 0;
    return { ...part, quantity: String(Math.max(1, typed + step)) };
  });

/** Why a dish can't leave the menu, if so: guests would still pay for it in the combo, and no kitchen would hear of it. */
export function keptByCombo(dish: Product, products: readonly Product[]): string | undefined {
  const holder = products.find(({ combo }) =>
    combo?.components.some(({ productId }) => productId === dish.id),
  );
  return (
    holder &&
    `"${dish.name}" es parte del combo "${holder.name}". Quítalo del combo antes de quitarlo de la carta.`
  );
}

/** What can be part of a combo: dishes first, each by name. */
export const comboItemsOffered = (
  products: readonly Product[],
  editedId: ProductId | null,
): Product[] =>
  products
    .filter(({ id, combo }) => !combo && id !== editedId)
    .sort((a, b) => Number(isDish(b)) - Number(isDish(a)) || compareByName(a, b));

/** Every category once, in its first spelling. */
export function categoriesOfItems(items: readonly Product[]): string[] {
  const byKey = new Map<string, string>();
  for (const { category } of items) {
    const key = normalizeCategory(category);
    if (key && !byKey.has(key)) byKey.set(key, category.trim());
  }
  return [...byKey.values()].sort(compareTexts);
}

export function findComboItems(
  items: readonly Product[],
  search: string,
  category: string | null,
): Product[] {
  const words = searchText(search).split(/\s+/).filter(Boolean);
  const key = category === null ? null : normalizeCategory(category);
  return items.filter((item) => {
    const text = searchText(`${item.name} ${item.category}`);
    const isInCategory = key === null || normalizeCategory(item.category) === key;
    return isInCategory && words.every((word) => text.includes(word));
  });
}
