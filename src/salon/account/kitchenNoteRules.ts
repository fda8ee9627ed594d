import { normalizeCategory } from "#catalog/categories/categoryRules";
import { isDish } from "#catalog/menuItemRules";
import type { Product } from "#core/db/records/product";
import { maxNoteLength } from "../kitchen/modifierRules";

export const quickDishNotes: readonly string[] = [
  "Sin cebolla",
  "Sin ají",
  "Poco picante",
  "Para llevar",
];

const drinks = "bebida gaseosa jugo cerveza refresco trago coctel vino licor agua".split(" ");
const drinkWords = new Set(drinks.flatMap((word) => ["", "s", "e", "es"].map((end) => word + end)));

const wordsOf = (text: string): string[] => normalizeCategory(text).split(/[^a-z]+/);

/** Whether the kitchen can be told how to prepare it: not for drinks, nor for what has a barcode. */
export function canTakeKitchenNote(product: Product): boolean {
  const { barcode, packagings = [], category, name } = product;
  if (!isDish(product) || barcode || packagings.some((packaging) => packaging.barcode)) {
    return false;
  }
  const [firstWord = ""] = wordsOf(name);
  return ![...wordsOf(category), firstWord].some((word) => drinkWords.has(word));
}

const partsOf = (note: string): string[] =>
  note
    .split(",")
    .map((part) => part.trim())
    .filter(Boolean);

const isSame = (part: string, quickNote: string): boolean =>
  part.toLowerCase() === quickNote.toLowerCase();

export const hasQuickNote = (note: string, quickNote: string): boolean =>
  partsOf(note).some((part) => isSame(part, quickNote));

export function toggleQuickNote(note: string, quickNote: string): string {
  const parts = partsOf(note);
  const others = parts.filter((part) => !isSame(part, quickNote));
  const next = others.length < parts.length ? others : [...parts, quickNote];
  return next.join(", ").slice(0, maxNoteLength);
}
