/*
 * Checks the month's totals, the declaration day and the health grade against figures worked out
 * by hand. Each summary is built from one sales line and one purchase line, and the health cases
 * run through buildTaxSummary first, as its result is what assessTaxHealth takes.
 */
import { expect, test } from "vitest";
import type { SirePurchaseLine, SireSalesLine } from "./registerLineRules";
import {
  assessTaxHealth,
  buildTaxSummary,
  declarationDeadline,
  type TaxRegime,
} from "./taxSummaryRules";

/**
 * Holds just the three amounts that buildTaxSummary reads. The cast hides the missing fields, so a
 * summary that read another one would find undefined here.
 */
const line = (taxableBase: number, igvAmount: number) =>
  ({ taxableBase, igvAmount, totalAmount: taxableBase + igvAmount }) as SireSalesLine &
    SirePurchaseLine;

const summaryOf = (sales: [number, number], purchases: [number, number], regime?: TaxRegime) =>
  buildTaxSummary({ year: 2026, month: 9 }, [line(...sales)], [line(...purchases)], regime);

test("what was paid more than charged is no tax to pay, but the income tax still is", () => {
  // 180 - 200 gives -20, which counts as 0 in the total; 1 % of 1000 leaves 10.
  expect(summaryOf([1000, 180], [1111.11, 200])).toMatchObject({
    periodLabel: "Setiembre 2026",
    netIgvPayable: -20,
    regime: "MYPE",
    estimatedIncomeTax: 10,
    totalEstimatedTaxes: 10,
  });
  // 1.5 % of 1234.56 is 18.5184, rounded to 18.52; with 204.22 that makes 222.74.
  expect(summaryOf([1234.56, 222.22], [100, 18], "RER")).toMatchObject({
    netIgvPayable: 204.22,
    estimatedIncomeTax: 18.52,
    totalEstimatedTaxes: 222.74,
  });
});

test.each([
  ["20601234563", 3, "16 de Abril de 2026"],
  ["20601234560 ", 12, "14 de Enero de 2027"],
  ["20601234569", 8, "19 de Setiembre de 2026"],
  ["2060123456X", 1, "14 de Febrero de 2026"],
  ["", 1, "14 de Febrero de 2026"],
])("the RUC %j declares month %i by %s", (ruc, month, day) => {
  expect(declarationDeadline(ruc, { year: 2026, month })).toBe(day);
});

test.each([
  ["no sales", [0, 0], 0, 100, "OPTIMAL"],
  ["24.94 %", [55_555, 10_000], 2494, 24.9, "LOW_CREDIT"],
  ["24.96 %, which counts as 25", [55_555, 10_000], 2496, 25, "MODERATE"],
  ["59.9 %", [5555, 1000], 599, 59.9, "MODERATE"],
  ["60 %", [5555, 1000], 600, 60, "OPTIMAL"],
] as const)("purchases cover the tax: %s", (_name, [base, igv], credit, coverage, status) => {
  // Without a base hasSales is false too, so the first case is a month without sales, not one
  // without documents.
  const health = assessTaxHealth(summaryOf([base, igv], [0, credit]), base > 0);
  expect(health).toMatchObject({ creditFiscalCoveragePct: coverage, healthStatus: status });
});
