import type { Soles } from "#core/db/money/cents";
import { divideRounded, formatFixed, roundTo, subtractRounded } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";

/** With two decimals a gram of flour would be free, and a screw would cost twice what was paid. */
export const costPlaces = (cost: Soles): number => (cost < 1 ? 4 : 2);

export const roundCost = (cost: Soles): Soles => roundTo(cost, costPlaces(cost));

/** As a field holds it: "2.50", and "0.0448" for a screw. */
export function costInput(cost: Soles | undefined): string {
  const rounded = roundCost(cost ?? 0);
  return formatFixed(rounded, roundTo(rounded, 2) === rounded ? 2 : 4);
}

/** "S/ 2.50", and "S/ 0.0448" for a screw. */
export const unitCostText = (cost: Soles | undefined = 0): string =>
  cost < 1 ? `S/ ${costInput(cost)}` : moneyText(cost);

/** What part of the price stays once a unit is paid; 0 without a price. */
export const marginShare = (price: Soles, cost: Soles): number =>
  price > 0 ? divideRounded(subtractRounded(price, roundCost(cost), 4), price, 6) : 0;
