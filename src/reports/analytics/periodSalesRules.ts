import type { Sale } from "#core/db/records/sale";
import { searchText } from "#core/searchText";
import { documentTypeLabels, saleNumber } from "#pos/sales/saleTextRules";

const listedSales = 50;

/** The first sales that somebody looks for, in their order. The number is found with its zeros and without them. */
export function findPeriodSales(sales: readonly Sale[], search: string): readonly Sale[] {
  const wanted = searchText(search);
  const found = wanted === "" ? sales : sales.filter((sale) => mentions(sale, wanted));
  return found.slice(0, listedSales);
}

const mentions = (sale: Sale, wanted: string): boolean =>
  [
    saleNumber(sale),
    `${sale.series}-${sale.correlative}`,
    sale.cashierName,
    documentTypeLabels[sale.documentType],
  ].some((text) => searchText(text).includes(wanted));
