import type { Soles } from "#core/db/money/cents";
import { defaultIgvRate } from "#core/db/money/igv";
import {
  divideRounded,
  multiplyRounded,
  subtractRounded,
  sumRounded,
} from "#core/db/money/numbers";
import type { PurchaseReceiptItem } from "#core/db/records/purchase";

// Facturas price their lines without IGV, receipts and markets with it. What the shop reckons with (costs, price
// histories, the totals of documents) always has it, as sale prices do; only orders are agreed on without.

const taxed = 100 + Number(defaultIgvRate);

export const withIgv = (amount: Soles, places = 8): Soles =>
  divideRounded(multiplyRounded(amount, taxed, 8), 100, places);

export const withoutIgv = (amount: Soles): Soles =>
  divideRounded(multiplyRounded(amount, 100, 8), taxed, 8);

/** A price of a document as the shop pays it. */
export const paidPrice = (price: Soles, pricesWithoutIgv: boolean | undefined): Soles =>
  pricesWithoutIgv ? withIgv(price) : price;

/** Said wherever lines add up to less than the total. */
export const addedIgvText = "Los precios de los artículos van sin IGV. El total lo incluye.";

/** What a document says in all; null for what nobody could read. */
export interface PrintedAmounts {
  readonly total: Soles | null;
  readonly igv: Soles | null;
}

/** What a document costs in all, with IGV. The printed total holds where only rounding lies between the two. */
export function documentTotal(
  lines: readonly Pick<PurchaseReceiptItem, "subtotal">[],
  pricesWithoutIgv: boolean,
  printed?: PrintedAmounts,
): Soles {
  const sum = sumRounded(
    lines.map(({ subtotal }) => subtotal),
    2,
  );
  const total = pricesWithoutIgv ? withIgv(sum, 2) : sum;
  const printedTotal = printed?.total ?? total;
  // Where not everything is taxed, only the paper knows how much IGV there is.
  const withPrintedIgv = pricesWithoutIgv ? sumRounded([sum, printed?.igv ?? 0], 2) : sum;
  const isPrinted = [total, withPrintedIgv].some(
    (amount) =>
      Math.abs(subtractRounded(amount, printedTotal, 2)) <= multiplyRounded(lines.length, 0.01, 2),
  );
  return isPrinted ? printedTotal : total;
}
