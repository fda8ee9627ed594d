import {
  type Cents,
  multiplyCents,
  percentOfCents,
  type Soles,
  subtractCents,
  sumCents,
  toCents,
} from "#core/db/money/cents";
import { divideRounded, multiplyRounded, roundTo, subtractRounded } from "#core/db/money/numbers";
import { readableOrZero } from "#core/db/money/soles";
import type { PurchaseOrderLine } from "#core/db/records/purchase";
import { withoutIgv } from "../purchaseTaxRules";
import { linePackCount } from "./orderLineRules";

type CostedLine = Pick<PurchaseOrderLine, "quantity" | "packSize" | "unitCostCents">;

export const purchaseLineCostCents = (line: CostedLine): Cents =>
  multiplyCents(line.unitCostCents, linePackCount(line));

export function purchaseOrderTotals(
  lines: readonly CostedLine[],
  igvRate = "18",
): { readonly base: Cents; readonly igv: Cents; readonly total: Cents } {
  const base = sumCents(lines.map(purchaseLineCostCents));
  const igv = percentOfCents(base, igvRate);
  return { base, igv, total: sumCents([base, igv]) };
}

/** What the order still lacks for the supplier to bring it. */
export const minimumOrderShortfall = (base: Cents, minimum: Cents = 0): Cents =>
  minimum > 0 ? Math.max(0, subtractCents(minimum, base)) : 0;

/** What a pack costs on an order, which is agreed on without IGV. Costs of the shop have it. */
export const packCostCents = (unitCost: Soles, packSize: number): Cents =>
  toCents(readableOrZero(multiplyRounded(withoutIgv(unitCost), packSize, 2)));

/** Nothing where one of the costs isn't known. */
export const costChangePercent = (cost: Cents, previous: Cents = 0): number | undefined =>
  cost > 0 && previous > 0 ? pricePercentChange(cost, previous) : undefined;

/** By how many percent the value lies above the reference, with 1 decimal. */
export function pricePercentChange(value: number, reference: number): number {
  if (!(reference > 0)) return 0;
  const difference = multiplyRounded(subtractRounded(value, reference, 4), 100, 4);
  return roundTo(divideRounded(difference, reference, 4), 1);
}
