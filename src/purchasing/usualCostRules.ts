import { costPlaces, unitCostText } from "#catalog/unitCostRules";
import type { Soles } from "#core/db/money/cents";
import { multiplyRounded, roundTo, subtractRounded } from "#core/db/money/numbers";
import { readableOrZero } from "#core/db/money/soles";

const tolerance = 0.3;

/** Both of one unit, with IGV. They differ so much that a digit may be wrong. */
export function isFarFromUsualCost(cost: Soles, usualCost: Soles | undefined): boolean {
  const places = costPlaces(usualCost ?? 0);
  const usual = roundTo(readableOrZero(usualCost ?? 0), places);
  const difference = subtractRounded(roundTo(cost, places), usual, places);
  return usual > 0 && Math.abs(difference) > multiplyRounded(usual, tolerance, 8);
}

export const farFromUsualText = (usualCost: Soles): string =>
  `Precio muy distinto al habitual (${unitCostText(usualCost)})`;
