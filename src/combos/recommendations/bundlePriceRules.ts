import type { Soles } from "#core/db/money/cents";
import {
  divideRounded,
  multiplyRounded,
  percentOf,
  subtractRounded,
  sumRounded,
} from "#core/db/money/numbers";

interface PricedArticle {
  readonly price: Soles;
  readonly costPrice: Soles;
}

/** No pack is proposed that earns a smaller part of its price than this. */
export const bundleMarginFloor = 0.18;

export const defaultBundleDiscount = 0.15;

/** What people read about a pack at a certain price. */
export interface BundleFigures {
  readonly discountPct: number;
  readonly projectedMarginPct: number;
}

export interface BundlePrices extends BundleFigures {
  readonly baseCombinedPrice: Soles;
  readonly combinedCost: Soles;
  readonly minSafeBundlePrice: Soles;
  readonly suggestedPromoPrice: Soles;
}

export function priceBundle(
  items: readonly PricedArticle[],
  discount = defaultBundleDiscount,
): BundlePrices {
  const costs = items.map(({ costPrice }) => costPrice);
  const sums = {
    baseCombinedPrice: sumRounded(
      items.map(({ price }) => price),
      2,
    ),
    combinedCost: sumRounded(costs, 2),
  };
  const safeCost = sumRounded(
    costs.map((cost) => Math.max(0, cost)),
    4,
  );
  const minSafeBundlePrice = divideRounded(safeCost, subtractRounded(1, bundleMarginFloor, 2), 2);
  const rest = subtractRounded(1, Math.min(0.5, Math.max(0.05, discount)), 4);
  const discounted = multiplyRounded(sums.baseCombinedPrice, rest, 2);
  const suggestedPromoPrice = Math.max(discounted, minSafeBundlePrice);
  return {
    ...sums,
    minSafeBundlePrice,
    suggestedPromoPrice,
    ...figuresAtPrice(sums, suggestedPromoPrice),
  };
}

/** What customers save and what the shop earns when the pack costs this much. */
export const figuresAtPrice = (
  { baseCombinedPrice, combinedCost }: Pick<BundlePrices, "baseCombinedPrice" | "combinedCost">,
  price: Soles,
): BundleFigures => ({
  discountPct: percentOf(
    Math.max(0, subtractRounded(baseCombinedPrice, price, 2)),
    baseCombinedPrice,
  ),
  projectedMarginPct: percentOf(subtractRounded(price, combinedCost, 2), price),
});
