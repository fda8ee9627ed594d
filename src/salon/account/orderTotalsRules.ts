import type { Cents } from "#core/db/money/cents";
import { computeDocumentTaxes, type DocumentTotals } from "#core/db/money/documentTaxes";
import type { TaxRate } from "#core/db/money/igv";
import type { OrderLine, OrderLineId } from "#core/db/records/salon";
import { lineUnitPriceCents } from "../orders/orderLineRules";

export interface OrderTotals {
  readonly totals: DocumentTotals;
  readonly lines: ReadonlyMap<OrderLineId, LineTotal>;
}

export interface LineTotal {
  /** With the chosen options. */
  readonly unitPrice: Cents;
  readonly total: Cents;
}

/** What these lines will cost on a receipt. */
export function orderTotals(lines: readonly OrderLine[], igvRate: TaxRate): OrderTotals {
  const taxes = computeDocumentTaxes(
    lines.map((line) => ({
      unitPriceWithTax: lineUnitPriceCents(line),
      quantity: line.quantity,
      affectation: "GRAVADO",
    })),
    { igvRate },
  );
  return {
    totals: taxes.totals,
    lines: new Map(
      lines.map((line, index) => [
        line.id,
        { unitPrice: lineUnitPriceCents(line), total: taxes.lines[index]?.total ?? 0 },
      ]),
    ),
  };
}
