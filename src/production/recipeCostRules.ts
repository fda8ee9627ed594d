import { divideRounded, percentOf, subtractRounded, sumRounded } from "#core/db/money/numbers";

/** What a batch costs, and what one unit of it. */
export function recipeCosts(ingredientCosts: readonly number[], yieldQuantity: number) {
  const batchCost = sumRounded(ingredientCosts, 4);
  return {
    batchCost,
    unitCost: yieldQuantity > 0 ? divideRounded(batchCost, yieldQuantity, 4) : 0,
  };
}

/** What stays of the price, in soles and in percent. Without a price it is 0 %. */
export function unitMargin(price: number, unitCost: number) {
  const amount = subtractRounded(price, unitCost, 4);
  return { amount, percent: price > 0 ? percentOf(amount, price, 0) : 0 };
}

/** From this share of the price on, a product earns well. */
export const goodMarginPercent = 40;
