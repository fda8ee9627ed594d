import { formatFixed } from "#core/db/money/numbers";
import { formatSoles } from "#core/db/money/soles";
import { type AccountingPeriod, rucOrPlaceholder } from "../accountingPeriodRules";
import type { SirePurchaseLine, SireSalesLine } from "../registerLineRules";
import { monthDigits } from "../taxMonthRules";
import type { TextFile } from "./textFileRules";

// The registers as the tax authority's portal reads them: 35 values a line, each followed by "|".

export const buildSireSalesFile = (period: AccountingPeriod): TextFile => ({
  filename: sireFileNames(period, rucOrPlaceholder(period.tenant)).sales,
  content: sireText(period.sales, salesValues),
});

export const buildSirePurchasesFile = (period: AccountingPeriod): TextFile => ({
  filename: sireFileNames(period, rucOrPlaceholder(period.tenant)).purchases,
  content: sireText(period.purchases, purchaseValues),
});

export function sireFileNames(period: AccountingPeriod, ruc: string) {
  const start = `LE${ruc}${monthDigits(period)}00`;
  return { sales: `${start}140400021111_1.txt`, purchases: `${start}080400021111_1.txt` };
}

const sireText = <Line>(
  lines: readonly Line[],
  valuesOf: (line: Line) => readonly string[],
): string =>
  lines
    .map((line) =>
      valuesOf(line)
        .map((value) => `${value.replace(separators, " ")}|`)
        .join(""),
    )
    .join("\r\n");

/** What would end a value or a line in the middle of a name. */
const separators = /\r\n|[\r\n\u0085\u2028\u2029|]/g;

const zeros = (count: number): string[] => Array.from({ length: count }, () => "0.00");
const blanks = (count: number): string[] => Array.from({ length: count }, () => "");

const salesValues = (line: SireSalesLine): readonly string[] => [
  line.period,
  line.carSunat,
  line.issueDate,
  "", // due date
  line.docType,
  line.series,
  line.correlative,
  "",
  line.customerDocType,
  line.customerDocNumber,
  line.customerName,
  "",
  formatSoles(line.taxableBase),
  ...zeros(1),
  formatSoles(line.igvAmount),
  ...zeros(1),
  formatSoles(line.exemptAmount),
  ...zeros(6),
  formatSoles(line.totalAmount),
  line.currency,
  formatFixed(line.exchangeRate, 3),
  ...blanks(7),
  line.status,
  "",
];

const purchaseValues = (line: SirePurchaseLine): readonly string[] => [
  line.period,
  line.carSunat,
  line.issueDate,
  "", // due date
  line.docType,
  line.series,
  "",
  line.correlative,
  "",
  line.supplierDocType,
  line.supplierRuc,
  line.supplierName,
  formatSoles(line.taxableBase),
  formatSoles(line.igvAmount),
  ...zeros(4),
  formatSoles(line.untaxedAmount),
  ...zeros(3),
  formatSoles(line.totalAmount),
  line.currency,
  ...blanks(10),
  "1",
];
