/*
 * Reads a quantity typed by hand, prices it, and supplies the question and the shortcut quantities
 * that go with a product's unit. Pricing goes through the same parser as the text, so text that
 * the parser refuses has no amount either. A missing unit, or one without shortcuts, gives an
 * empty list.
 */
import type { Soles } from "#core/db/money/cents";
import { multiplyRounded, roundTo } from "#core/db/money/numbers";
import type { ProductUnit } from "#core/db/records/product";
import { unitWord } from "./saleModeRules";

/** The highest quantity that can be typed for one line. */
export const maxTypedQuantity = 999;

/** The text as a clean number, "1,5" as "1.5" and ".5" as "0.5"; nothing unless it is above 0 and at most 999. */
export function parseTypedQuantity(text: string): string | undefined {
  const number = text.trim().replace(",", ".").replace(/^\./, "0.");
  // Up to three digits on each side of the point. A trailing point stays outside the group, so
  // "2." gives "2" while somebody is still typing; "1.2345" does not match.
  const typed = /^(\d{1,3}(?:\.\d{1,3})?)\.?$/.exec(number);
  const quantity = typed?.[1];
  return quantity && Number(quantity) > 0 && Number(quantity) <= maxTypedQuantity
    ? quantity
    : undefined;
}

export function typedQuantityAmount(price: Soles, text: string): Soles | undefined {
  const quantity = parseTypedQuantity(text);
  // The price is rounded to two decimals before it is multiplied: 3.333 becomes 3.33, so "3" gives
  // 9.99 and not 10.
  return quantity === undefined
    ? undefined
    : multiplyRounded(roundTo(price, 2), Number(quantity), 2);
}

export const quantityPrompt = (unit: ProductUnit | undefined): string =>
  `¿Cuántos ${unitWord(unit)}s?`;

export interface QuickQuantity {
  readonly value: number;
  readonly label: string;
}

/** What people most often ask for in this unit. */
export const quickQuantities = (unit: ProductUnit | undefined): readonly QuickQuantity[] =>
  (unit && quickQuantitiesByUnit[unit]) ?? [];

const quickQuantitiesByUnit: Readonly<Partial<Record<ProductUnit, readonly QuickQuantity[]>>> = {
  KG: [
    { value: 0.25, label: "1/4 kg" },
    { value: 0.5, label: "1/2 kg" },
    { value: 1, label: "1 kg" },
    { value: 2, label: "2 kg" },
  ],
  LT: [
    { value: 0.25, label: "1/4 l" },
    { value: 0.5, label: "1/2 l" },
    { value: 1, label: "1 l" },
    { value: 4, label: "4 l" },
  ],
  MTR: [
    { value: 0.5, label: "1/2 m" },
    { value: 1, label: "1 m" },
    { value: 5, label: "5 m" },
    { value: 10, label: "10 m" },
  ],
  GR: [100, 250, 500, 750].map((value) => ({ value, label: `${value} g` })),
};
