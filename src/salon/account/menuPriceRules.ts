import { isStocked } from "#catalog/menuItemRules";
import { productSaleMode } from "#catalog/saleModeRules";
import { addCents, type Cents, toCents } from "#core/db/money/cents";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { LineModifier, ModifierGroup, OrderLine, OrderLineId } from "#core/db/records/salon";
import { effectivePromoPrice } from "#stock/comboStockRules";
import { answerName, type DishQuestion, questionsFor } from "../kitchen/modifierRules";
import { lineUnitPriceCents } from "../orders/orderLineRules";
import { priceNow } from "./orderEntryRules";

const minute = 60_000;
const day = 24 * 60 * minute;
/** Somebody still thinks about the sauce when the happy hour ends. */
const thinkingTime = 5 * minute;

/**
 * Of the lines that cost less than on the menu, what one costs there. A phone that somebody tampered with can write any
 * price into its orders, and another device's name.
 */
export function menuPricesOfCheaperLines(
  lines: readonly OrderLine[],
  products: ReadonlyMap<ProductId, Product>,
  groups: readonly ModifierGroup[],
  now: Date,
): ReadonlyMap<OrderLineId, Cents> {
  const prices = new Map<OrderLineId, Cents>();
  for (const line of lines) {
    const product = products.get(line.productId);
    if (!product) continue;
    const questions = questionsFor(groups, product, products);
    const price = menuPrice(line, product, { groups, questions }, now);
    if (price === undefined) continue;
    if (lineUnitPriceCents(line) < price || isPartOfOne(line, product)) prices.set(line.id, price);
  }
  return prices;
}

const isPartOfOne = ({ quantity }: OrderLine, product: Product): boolean =>
  !Number.isInteger(quantity) &&
  !product.allowFractionalSale &&
  productSaleMode(product) !== "QUANTITY";

interface AskedOptions {
  readonly groups: readonly ModifierGroup[];
  /** Those that go with the dish. */
  readonly questions: readonly DishQuestion[];
}

/** The least that one of it cost when it was ordered, with its options. Undefined when its price may have changed since. */
function menuPrice(
  line: OrderLine,
  product: Product,
  { groups, questions }: AskedOptions,
  now: Date,
): Cents | undefined {
  const orderedAt = Math.min(Date.parse(line.createdAt) || now.getTime(), now.getTime());
  // Who names a time of long ago could excuse any price by it.
  const isChanged = ({ updatedAt }: Pick<Product, "updatedAt">) =>
    Date.parse(updatedAt) > orderedAt && orderedAt > now.getTime() - day;
  if (isChanged(product) && !isStocked(product)) return undefined; // with a stock, each sale changes it

  const price = Math.min(...possiblePrices(line, product, orderedAt));
  const options = groups.some(isChanged)
    ? line.modifiers
    : optionsOnMenu(line.modifiers, questions);
  return addCents(
    priceNow(line, [{ ...product, price }]) ?? toCents(price), // a size that is gone
    ...options.map(({ priceDeltaCents }) => priceDeltaCents),
  );
}

/** A line that replaced another one kept its price, from whichever hour that was. */
function possiblePrices(line: OrderLine, product: Product, orderedAt: number): number[] {
  const { promo, price } = product;
  return [
    effectivePromoPrice(product, new Date(orderedAt)),
    effectivePromoPrice(product, new Date(orderedAt - thinkingTime)),
    ...(line.replacesLineId && promo?.isActive ? [promo.price || price] : []),
  ];
}

/** The same options at the menu's prices. One that isn't there takes nothing off. */
const optionsOnMenu = (
  chosen: readonly LineModifier[],
  questions: readonly DishQuestion[],
): LineModifier[] =>
  chosen.map(({ name, priceDeltaCents }) => {
    const known = questions.flatMap((question) =>
      question.options.filter((option) => answerName(question, option) === name),
    );
    const prices = known.map((option) => option.priceDeltaCents);
    return {
      name,
      priceDeltaCents: prices.length > 0 ? Math.min(...prices) : Math.max(0, priceDeltaCents),
    };
  });
