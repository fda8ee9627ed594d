import { normalizeCategory } from "#catalog/categories/categoryRules";
import { packagingDisplayName } from "#catalog/packagingRules";
import { moneyText } from "#core/db/money/soles";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import { describeSchedule } from "#stock/scheduleRules";
import type { CategoryMerge } from "../kitchen/categoryMoveRules";

/** What stands under the name of a dish: its price, sizes or parts, and its promotion. */
export function dishSummaryLines(
  dish: Product,
  productsById: ReadonlyMap<ProductId, Product>,
): string[] {
  const { price, combo, packagings, promo } = dish;
  const lines = combo
    ? comboLines(dish, productsById)
    : [
        packagings?.length
          ? packagings
              .map((size) => `${packagingDisplayName(size)} ${moneyText(size.price)}`)
              .join(" · ")
          : moneyText(price),
      ];
  if (!promo?.isActive) return lines;
  const when = describeSchedule(promo);
  return [...lines, `Promo ${moneyText(promo.price)}${when && `, ${when}`}`];
}

function comboLines(
  { price, combo }: Product,
  productsById: ReadonlyMap<ProductId, Product>,
): string[] {
  if (!combo) return [];
  const parts = combo.components.map(
    ({ productId, quantity }) => `${quantity} ${productsById.get(productId)?.name ?? "Producto"}`,
  );
  const when = combo.isActive ? describeSchedule(combo) : "";
  return [
    `Combo ${moneyText(price)}: ${parts.join(" + ")}`,
    ...(when ? [`Rige ${when}`] : []),
    ...(combo.isActive ? [] : ["Pausado"]),
  ];
}

/** Moves every spelling of the first category into the second; nothing when they are the same. */
export function manualCategoryMerge(
  products: readonly Product[],
  first: string,
  second: string,
): CategoryMerge | undefined {
  const key = normalizeCategory(first);
  if (!key || key === normalizeCategory(second)) return undefined;
  const spellings = products
    .map(({ category }) => category.trim())
    .filter((category) => normalizeCategory(category) === key);
  return { to: second, from: [...new Set([...spellings, first])] };
}
