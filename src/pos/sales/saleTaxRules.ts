import { addCents, centsToSoles, type Soles, toCentsOrZero } from "#core/db/money/cents";
import { computeDocumentTaxes, type LineTax } from "#core/db/money/documentTaxes";
import {
  defaultIgvRate,
  saleIgvRate,
  splitIgv,
  type TaxLine,
  type TaxRate,
} from "#core/db/money/igv";
import { centsDifference, roundSoles } from "#core/db/money/soles";
import type { Sale, SaleItem } from "#core/db/records/sale";
import { type CartLine, lineUnitPrice } from "./cartRules";

/** What the tax of a line depends on. */
type TaxedItem = Pick<SaleItem, "unitPrice" | "quantity" | "subtotal" | "discount">;

export interface SaleTotals {
  /** The taxable base. */
  readonly subtotalAmount: Soles;
  readonly taxAmount: Soles;
  readonly totalAmount: Soles;
  readonly lines: readonly LineTax[];
}

/** What a sale costs. Each line is taxed on its own, so the tax can differ by centimos from that of the total. */
export function computeSaleTotals(
  items: readonly TaxedItem[],
  igvRate: TaxRate = defaultIgvRate,
): SaleTotals {
  const { lines, totals } = computeDocumentTaxes(items.map(saleItemToTaxLine), { igvRate });
  return {
    subtotalAmount: centsToSoles(totals.operGravadas),
    taxAmount: centsToSoles(totals.igv),
    totalAmount: centsToSoles(totals.total),
    lines,
  };
}

/** What a ticket costs, to the centimo as its receipt will say it. */
export const cartTotals = (lines: readonly CartLine[], igvRate: TaxRate): SaleTotals =>
  computeSaleTotals(
    lines.map((line) => ({ ...line, unitPrice: lineUnitPrice(line) })),
    igvRate,
  );

function saleItemToTaxLine({ unitPrice, quantity, subtotal, discount }: TaxedItem): TaxLine {
  const discountCents = toCentsOrZero(discount ?? 0);
  return {
    unitPriceWithTax: toCentsOrZero(unitPrice),
    quantity,
    amountWithTax: addCents(toCentsOrZero(subtotal), discountCents),
    discount: discountCents,
    affectation: "GRAVADO",
  };
}

export interface TaxBreakdown {
  readonly base: Soles;
  readonly igv: Soles;
  readonly total: Soles;
}

/** Base, tax and total of a stored sale. Where its lines don't add up to it, the total is split as a whole. */
export function saleTaxBreakdown(sale: Sale): TaxBreakdown {
  const rate = saleIgvRate(sale);
  if (sale.items?.length) {
    const { subtotalAmount, taxAmount, totalAmount } = computeSaleTotals(sale.items, rate);
    if (centsDifference(totalAmount, sale.totalAmount) === 0) {
      return { base: subtotalAmount, igv: taxAmount, total: totalAmount };
    }
  }
  return { ...splitTaxInclusive(sale.totalAmount, rate), total: roundSoles(sale.totalAmount) };
}

export function splitTaxInclusive(
  amount: Soles,
  igvRate: TaxRate = defaultIgvRate,
): { base: Soles; igv: Soles } {
  const { base, igv } = splitIgv(toCentsOrZero(amount), igvRate);
  return { base: centsToSoles(base), igv: centsToSoles(igv) };
}
