import { costPlaces, unitCostText } from "#catalog/unitCostRules";
import type { Soles } from "#core/db/money/cents";
import { divideRounded, multiplyRounded, roundTo, subtractRounded } from "#core/db/money/numbers";
import { readableOrZero } from "#core/db/money/soles";
import { withoutIgv } from "./purchaseTaxRules";

interface EnteredCost {
  /** Of one base unit, as the document has it. */
  readonly unitPrice: Soles;
  readonly quantity: number;
  readonly enteredQuantity: number;
}

/** Said where a digit of the cost may be wrong, with what the item cost until now in the unit that was entered. */
export function unusualCostText(
  { unitPrice, quantity, enteredQuantity }: EnteredCost,
  usualCost: Soles | undefined = 0,
  pricesWithoutIgv = false,
): string | null {
  const paid = readableOrZero(usualCost);
  const usual = pricesWithoutIgv ? withoutIgv(paid) : paid;
  if (!isFarFrom(usual, unitPrice)) return null;
  const known = divideRounded(multiplyRounded(usual, quantity, 8), enteredQuantity, 8);
  return `Precio muy distinto al habitual (${unitCostText(known)})`;
}

const tolerance = 0.3;

function isFarFrom(usualCost: Soles, cost: Soles): boolean {
  const places = costPlaces(usualCost);
  const usual = roundTo(usualCost, places);
  const difference = subtractRounded(roundTo(cost, places), usual, places);
  return usual > 0 && Math.abs(difference) > multiplyRounded(usual, tolerance, 8);
}
