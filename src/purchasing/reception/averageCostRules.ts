import { isTinyUnit } from "#catalog/itemLimitRules";
import type { Soles } from "#core/db/money/cents";
import { divideRounded, formatFixed, multiplyRounded, sumRounded } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";

/** With two decimals a sack of flour that is counted in grams would be free. */
export const costPlaces = (unit: string | undefined): number => (isTinyUnit(unit) ? 4 : 2);

/** "S/ 2.50", and "S/ 0.0040" for a gram. */
export const unitCostText = (cost: Soles | undefined, unit: string | undefined): string =>
  isTinyUnit(unit) ? `S/ ${formatFixed(cost ?? 0, costPlaces(unit))}` : moneyText(cost ?? 0);

/** What a unit costs after goods came in. What was sold before it came weighs nothing. */
export function weightedAverageCost(
  stock: number,
  cost: Soles,
  quantity: number,
  unitPrice: Soles,
  unit?: string,
): Soles {
  const before = Math.max(0, stock);
  const total = sumRounded([before, quantity], 8);
  if (total <= 0) return unitPrice;
  const value = [multiplyRounded(before, cost, 8), multiplyRounded(quantity, unitPrice, 8)];
  return divideRounded(sumRounded(value, 8), total, costPlaces(unit));
}
