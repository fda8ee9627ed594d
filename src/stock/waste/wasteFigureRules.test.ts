/*
 * Checks the figures drawn from waste records: which period a moment belongs to, the most frequent
 * reason, the names of those responsible, and the exported workbook. The tests share one sample
 * adjustment, changed field by field, and an evening on which the dates in Lima and in UTC differ.
 * That fixed moment stands in for the clock, so the results don't depend on the day of the run.
 */
import { expect, test } from "vitest";
import type { StockAdjustment } from "#core/db/records/stock";
import { testStoreId } from "../../../testing/records";
import { loadWaste, wasteExport } from "./wasteExport";
import { filterWasteByPeriod, mostFrequentWasteReason, type WastePeriod } from "./wasteFigureRules";
import { withResponsibleNames } from "./wasteListRules";
import { wasteReasonLabel } from "./wasteReasonRules";

const adjustment = (fields: Partial<StockAdjustment> = {}): StockAdjustment => ({
  id: "adjustment-1",
  tenantId: testStoreId,
  itemType: "PRODUCT",
  itemId: "product-1",
  itemName: "Empanada de carne",
  quantity: 2,
  unit: "unidades",
  reason: "VENCIMIENTO",
  costImpact: 4.2,
  authorizedBy: "Rosa Quispe",
  createdAt: "2026-07-15T15:00:00.000Z",
  ...fields,
});

/** 20:00 in Lima: elsewhere it is the 16th already. */
const evening = "2026-07-16T01:00:00.000Z";

// Days begin at 05:00 UTC, which is midnight in Lima. Seen from the evening of 15 July, WEEK
// reaches back six days to 9 July and MONTH twenty-nine days to 16 June, so the rows come in pairs
// one millisecond apart around each edge.
test.each<[string, WastePeriod[]]>([
  ["2026-07-15T15:00:00.000Z", ["TODAY", "WEEK", "MONTH"]], // in the morning
  ["2026-07-15T05:00:00.000Z", ["TODAY", "WEEK", "MONTH"]], // at midnight
  ["2026-07-15T04:59:59.999Z", ["YESTERDAY", "WEEK", "MONTH"]],
  ["2026-07-09T05:00:00.000Z", ["WEEK", "MONTH"]],
  ["2026-07-09T04:59:59.999Z", ["MONTH"]],
  ["2026-06-16T05:00:00.000Z", ["MONTH"]],
  ["2026-06-16T04:59:59.999Z", []],
  ["2026-07-16T05:00:00.000Z", []], // tomorrow
  ["ayer", []],
])("what happened at %s belongs to %j", (createdAt, expected) => {
  const records = [adjustment({ createdAt })];
  // Each period is tried on its own, because they overlap: a record of today is also one of the
  // week and of the month.
  const periods = (["TODAY", "YESTERDAY", "WEEK", "MONTH"] as const).filter(
    (period) => filterWasteByPeriod(records, period, evening).length > 0,
  );
  expect(periods).toEqual(expected);
  // "ALL" skips the dates altogether, so it keeps even tomorrow's record and the one whose time
  // can't be read.
  expect(filterWasteByPeriod(records, "ALL", evening)).toEqual(records);
});

test("the most frequent reason; of two alike, that of the newest record", () => {
  const reasons = (...list: string[]) =>
    mostFrequentWasteReason(list.map((reason) => adjustment({ reason })));
  // Both reasons occur twice; the Map keeps the order in which they were first seen, so the first
  // in the list wins.
  expect(reasons("ROBO_HURTO", "VENCIMIENTO", "VENCIMIENTO", "ROBO_HURTO")).toBe(
    "Robo / Hurto (2)",
  );
  // This reason has no wording for the most frequent one, so its code is shown as it stands.
  expect(reasons("ROTURA", "FALLA_HORNO", "FALLA_HORNO")).toBe("FALLA_HORNO (2)");
  expect(reasons()).toBe("Sin registros");
  expect(["ROTURA", "MERMA_NATURAL", "MERMA_DESPACHO"].map(wasteReasonLabel)).toEqual([
    "Rotura o daño",
    "Merma natural / Deshidratación",
    "Pérdida en traslado",
  ]);
});

test("who is only known by his id is shown by his name", () => {
  // The second record already carries a name, which matches no id and has to come through
  // untouched.
  const records = [adjustment({ authorizedBy: "user-7" }), adjustment()];
  const named = withResponsibleNames(records, [{ id: "user-7", name: "Elena Rojas" }]);
  expect(named.map(({ authorizedBy }) => authorizedBy)).toEqual(["Elena Rojas", "Rosa Quispe"]);
});

test("the workbook lists what a count found, and adds up only what was lost", () => {
  const range = { from: new Date("2026-07-01T05:00:00Z"), to: new Date("2026-08-01T05:00:00Z") };
  // It keeps the sample's costImpact of 4.2, so the cost of 0 expected below can only come from
  // isSurplus.
  const found = { id: "2", reason: "OTRO", isSurplus: true, createdAt: evening };
  const adjustments = [
    adjustment(found),
    adjustment(),
    adjustment({ createdAt: "2026-06-30T15:00:00.000Z" }),
  ];
  // The surplus is given first but is the later one, so it must come out second; the June record
  // lies before the range and drops out.
  const rows = loadWaste(adjustments, [], range);

  expect(wasteExport.toRows(rows)).toMatchObject([
    { categoria: "General", cantidad: 2, motivo: "Vencimiento", costo: 4.2 },
    { cantidad: 2, motivo: "Diferencia de conteo físico (sobrante)", costo: 0 },
  ]);
  const july = { ...range, year: 2026, month: 6, name: "JULIO" };
  // Two records, yet only 4.2 in cost, since the surplus is counted but not charged.
  expect(wasteExport.summary?.row(july, rows)).toEqual({ mes: "JULIO", registros: 2, costo: 4.2 });
  const context = { period: { kind: "YEAR", year: 2026 }, months: [], groups: [] } as const;
  const charts = wasteExport.charts?.map((chart) =>
    chart.build(rows, "bar", { ...context, now: new Date(evening) }),
  );
  // The surplus's reason is missing from the first chart, because charts leave surpluses out
  // before they group.
  expect(charts).toMatchObject([{ categories: ["Vencimiento"] }, { categories: ["General"] }]);
});
