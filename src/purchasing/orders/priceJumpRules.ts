import {
  type Cents,
  multiplyCents,
  type Soles,
  subtractCents,
  toCents,
} from "#core/db/money/cents";
import type { PriceJumpAlert, PurchaseOrderLine } from "#core/db/records/purchase";
import { withoutIgv } from "../purchaseTaxRules";
import { packCostCents, pricePercentChange } from "./orderCostRules";
import { linePackSize } from "./orderLineRules";

/** A line of an order as it arrives. */
export interface OrderReceivingRow {
  readonly line: PurchaseOrderLine;
  readonly productName: string;
  readonly packs: number;
  /** Of one pack, as the supplier's document has it: with up to four decimals. */
  readonly invoiceCost: Soles;
  /** What one base unit cost the last time it came from this supplier. */
  readonly lastUnitCost?: Soles | undefined;
}

export const priceRiseAlertPercent = 3;

/** What came dearer by more than this than it was ordered or last bought, both without IGV. */
export const priceJumpAlerts = (
  rows: readonly OrderReceivingRow[],
  threshold = priceRiseAlertPercent,
  pricesWithoutIgv = true,
): PriceJumpAlert[] =>
  rows.flatMap((row) => {
    const { line, productName, packs, invoiceCost, lastUnitCost } = row;
    if (!(packs > 0)) return [];
    const invoiceCents = toCents(pricesWithoutIgv ? invoiceCost : withoutIgv(invoiceCost));
    const orderedCents = line.unitCostCents;
    const percentVsOrder = pricePercentChange(invoiceCents, orderedCents);
    const last =
      lastUnitCost === undefined ? {} : comparedWithLast(line, invoiceCents, lastUnitCost);
    if (percentVsOrder <= threshold && (last.percentVsLast ?? 0) <= threshold) return [];

    const extraPerPack = Math.max(0, subtractCents(invoiceCents, orderedCents));
    return {
      productId: line.productId,
      productName,
      orderedCents,
      invoiceCents,
      ...last,
      percentVsOrder,
      extraCents: multiplyCents(extraPerPack, packs),
    };
  });

function comparedWithLast(
  line: PurchaseOrderLine,
  invoiceCents: Cents,
  lastUnitCost: Soles,
): Pick<PriceJumpAlert, "lastCents" | "percentVsLast"> {
  const lastCents = packCostCents(lastUnitCost, linePackSize(line));
  return { lastCents, percentVsLast: pricePercentChange(invoiceCents, lastCents) };
}
