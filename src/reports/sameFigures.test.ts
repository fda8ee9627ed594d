/*
 * Holds the sales list, the reports, the analytics and the Excel exports to the same figures for
 * the same month. Demo stores are built once, with awkward sales mixed in, and each month of them
 * is worked out along every path. The results come back in groups, and within a group all values
 * must be equal. A second test voids one sale and expects the totals and counts to drop together.
 */
import { beforeAll, expect, test } from "vitest";
import { demoBakeryId, demoBranchId } from "#admin/demo/demoStoreIds";
import { addDays, allTimes, daySpan, limaDate, monthNames } from "#core/calendar";
import { sumSoles } from "#core/db/money/soles";
import type { TenantId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { Sale } from "#core/db/records/sale";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import { buildPeriodWorkbook } from "#documents/excelExport/exportWorkbook";
import type { SheetRow } from "#documents/workbook/workbookRules";
import { filterSales } from "#pos/sales/list/salesFilterRules";
import { computeSalesKpis } from "#pos/sales/list/salesKpiRules";
import { buildSalesWorkbook } from "#pos/sales/list/salesWorkbook";
import { buildDemoBusiness, buildDemoPast } from "../../backend/server/demo/demoBusiness";
import { testProduct, testSale, testSaleItem } from "../../testing/records";
import { salesByDay } from "./analytics/salesEvolutionRules";
import { costsProfitExport } from "./exports/costsProfitExport";
import { grossSalesExport } from "./exports/grossSalesExport";
import { paymentFlowExport } from "./exports/paymentFlowExport";
import { productRankingExport } from "./exports/productRankingExport";
import { reportMetrics } from "./metrics/reportMetricRules";
import { reportSpan } from "./reportPeriodRules";
import { salesThatCount } from "./reportRecordRules";
import { salesSummary } from "./salesSummaryRules";
import { tallyAtOnce } from "./salesTallyRules";

const today = "2026-03-10";
/**
 * The offset is written out, so this is three in the afternoon in Lima whatever the zone of the
 * machine.
 */
const now = new Date(`${today}T15:00:00-05:00`);
/**
 * Filled before the tests run and only read by them.
 */
const stores = new Map<TenantId, { sales: readonly Sale[]; products: readonly Product[] }>();

beforeAll(async () => {
  const business = await buildDemoBusiness("pan de ayer", today);
  const codes = new Map([demoBakeryId, demoBranchId].map((id) => [id, "7KD"]));
  const pasts = await buildDemoPast(business, { id: "1", name: "1" }, codes, now.toISOString());
  for (const [storeId, { sales }] of pasts) {
    const { products } = storeId === demoBranchId ? business.branch : business.shop;
    // Both stores get the same odd sales. The breakfast product has to come along, because the odd
    // combo sells it by its id and its cost is looked up among the products.
    stores.set(storeId, { sales: [...sales, ...oddSales], products: [...products, breakfast] });
  }
});

/**
 * The cost is finer than a cent, so paths that round it at different steps can drift apart.
 */
const breakfast = testProduct({ id: "breakfast", category: "Combos", costPrice: 4.3333 });

/**
 * Ten in the morning of 14 February in Lima, unless the fields say otherwise: they are spread last
 * and win.
 */
const odd = (id: string, fields: Partial<Sale>): Sale =>
  testSale({ id, createdAt: "2026-02-14T15:00:00.000Z", ...fields });

/** What a month of a shop holds now and then. */
const oddSales: readonly Sale[] = [
  odd("last minute", { createdAt: "2026-03-01T04:30:00.000Z" }), // 23:30 on the last of February
  odd("first minute", { createdAt: "2026-02-01T05:00:00.000Z" }),
  odd("only its day", { createdAt: "2026-02-28" }),
  odd("dollars", {
    currency: "USD",
    exchangeRate: 3.745,
    paymentMethod: "MIXED",
    payments: [
      { id: "1", method: "CASH", amount: 1.4 },
      { id: "2", method: "CARD", amount: 1 },
    ],
  }),
  odd("two ways", {
    paymentMethod: "MIXED",
    payments: [
      { id: "1", method: "CASH", amount: 10 },
      { id: "2", method: "YAPE", amount: 3 },
    ],
    changePEN: 4,
  }),
  odd("weighed", {
    totalAmount: 4.19,
    payments: [{ id: "1", method: "CASH", amount: 4.19 }],
    items: [testSaleItem({ quantity: 0.335, unitPrice: 12.5, subtotal: 4.19 })],
  }),
  odd("combo", {
    items: [
      testSaleItem({ id: "combo", productId: "breakfast", comboType: "VIRTUAL", quantity: 1 }),
      testSaleItem({ id: "part", comboParentId: "combo", unitPrice: 0, subtotal: 0 }),
    ],
  }),
  odd("size", { items: [testSaleItem({ packagingId: "big", packagingName: "Grande" })] }),
  odd("void", { status: "CANCELLED" }),
];

/**
 * Months go by Lima's calendar, not by the text of the timestamp: 2026-03-01T04:30Z belongs to
 * 2026-02. Sorting as text is sorting by time, since year and month have fixed widths.
 */
const monthsOf = (sales: readonly Sale[]) =>
  [...new Set(sales.map(({ createdAt }) => limaDate(createdAt).slice(0, 7)))].sort();

/** The total and the number of sales of a month, wherever somebody can read them. */
async function figuresOf(sales: readonly Sale[], products: readonly Product[], month: string) {
  const first = `${month}-01`;
  // No month is longer than 31 days, so adding 31 to the first lands in the next month. Cutting
  // that back to its first day and going one day back gives the last day: 2026-02-01, 2026-03-04,
  // 2026-03-01, 2026-02-28.
  const last = addDays(`${addDays(first, 31).slice(0, 7)}-01`, -1);

  // Only the month narrows this list. The status is left open, so it is up to the rules, not to a
  // filter chosen here, that a voided sale adds nothing to the figures.
  const listed = filterSales(
    sales,
    {
      timeRange: "CUSTOM_MONTH",
      selectedMonth: month,
      statusFilter: "ALL",
      documentTypeFilter: "ALL",
      searchQuery: "",
    },
    today,
  );
  const list = computeSalesKpis(listed);

  const choice = { period: "CUSTOM", startDate: first, endDate: last } as const;
  // The report gets its span from a chosen period and the analytics below from plain days. Both
  // have to take in the same sales, down to the first and the last minute of the month in Lima.
  const counted = salesThatCount(sales, reportSpan(choice, now));
  const report = reportMetrics(tallyAtOnce(counted), [], products, new Map());
  const { totalGrossSales, subtotalNet, taxAmount } = report.grossSalesMetrics;

  const analysed = salesThatCount(sales, daySpan(first, last));
  const analytics = salesSummary(analysed);
  const days = salesByDay(analysed, { startDate: first, endDate: last });

  const productsById = new Map(products.map((product) => [product.id, product]));
  // The exports start from all sales of the store, not from those already cut to the month, so
  // their own choice of the month is tested too.
  const rowsOf = (definition: ExportDefinition<Sale>) => monthRows(definition, sales, month);
  const gross = await rowsOf(grossSalesExport);
  const payments = await rowsOf(paymentFlowExport);
  const costs = await rowsOf(costsProfitExport(productsById, new Map()));
  const ranking = await rowsOf(productRankingExport(productsById));
  const [salesSheet] = (await buildSalesWorkbook(listed, { business: "", report: "" })).sheets;

  // Within each group every value is the same figure reached another way, so a new screen or sheet
  // is covered by adding its figure to the right group. A profit that is not known counts as 0: it
  // is null in the report and a dash in the sheet, which Number would turn into NaN.
  return {
    totals: {
      list: list.totalAmount,
      report: totalGrossSales,
      baseAndIgv: sumSoles([subtotalNet, taxAmount]),
      dayParts: sumSoles(report.hourlyBreakdown.map(({ total }) => total)),
      weekdays: sumSoles(report.rankingMetrics.salesByDayOfWeek.map(({ total }) => total)),
      payments: sumSoles(report.paymentStats.map(({ total }) => total)),
      categories: sumSoles(report.categoryProfitability.map((row) => row.sales)),
      products: sumSoles(report.rankingMetrics.topProductsRanking.map((row) => row.totalRevenue)),
      analytics: analytics.totalSalesAmount,
      days: sumSoles(days.map(({ total }) => total)),
      grossSheet: sumOf(gross, "total"),
      baseAndIgvSheet: sumSoles([sumOf(gross, "subtotal"), sumOf(gross, "igv")]),
      paymentSheet: sumOf(payments, "total"),
      costSheet: sumOf(costs, "ventas"),
      rankingSheet: sumOf(ranking, "ingresos"),
      salesSheet: sumOf(salesSheet?.rows ?? [], "total"),
    },
    counts: {
      list: list.totalCount,
      report: report.salesCount,
      analytics: analytics.totalTransactions,
      days: days.reduce((sum, { count }) => sum + count, 0),
      grossSheet: sumOf(gross, "comprobantes"),
    },
    costs: {
      report: report.cogsProfitMetrics.totalCostOfGoodsSold,
      categories: sumSoles(report.categoryProfitability.map(({ cost }) => cost)),
      sheet: sumOf(costs, "costo"),
    },
    profits: {
      report: report.cogsProfitMetrics.grossProfit ?? 0,
      categories: sumSoles(report.categoryProfitability.map(({ profit }) => profit ?? 0)),
      sheet: sumSoles(costs.map(({ utilidad }) => (utilidad === "–" ? 0 : Number(utilidad)))),
    },
  };
}

/** As the dialog makes them. */
async function monthRows(
  definition: ExportDefinition<Sale>,
  sales: readonly Sale[],
  monthKey: string,
): Promise<readonly SheetRow[]> {
  const [year, month] = monthKey.split("-").map(Number);
  // Months count from 0 here, as in monthNames: "2026-02" becomes month 1.
  const period = { kind: "MONTH", year: Number(year), month: Number(month) - 1 } as const;
  const options = { business: "", storeLabel: "", charts: new Map(), now, period };
  const counted = salesThatCount(sales, allTimes);
  const { sheets } = await buildPeriodWorkbook(definition, counted, options);
  // Exactly one sheet, named after the month in capitals, shows that sales of other months were
  // left out before the rows are read.
  expect(sheets.map(({ name }) => name)).toEqual([monthNames[period.month]?.toUpperCase()]);
  return sheets[0]?.rows ?? [];
}

/**
 * Cells may hold text, so each is made a number first. That suits only columns without dashes.
 */
const sumOf = (rows: readonly SheetRow[], key: string): number =>
  sumSoles(rows.map((row) => Number(row[key])));

/**
 * Repeats one expected number under every key, so that a single comparison of whole objects shows
 * each figure that strays, by name.
 */
const alike = (figures: Readonly<Record<string, number>>, expected: number) =>
  Object.fromEntries(Object.keys(figures).map((key) => [key, expected]));

test.each([
  ["the main store", demoBakeryId],
  ["the branch", demoBranchId],
])(
  "every screen and workbook agrees with the sales list, month by month, in %s",
  async (_store, id) => {
    const { sales = [], products = [] } = stores.get(id) ?? {};
    const months = monthsOf(sales);
    // A store that was not filled falls back to empty lists and fails here, instead of passing
    // because the loop had nothing to do.
    expect(months).toHaveLength(14);
    for (const month of months) {
      const { totals, counts, costs, profits } = await figuresOf(sales, products, month);
      // Figures that are all 0 would agree as well, so the reference of each group has to be above
      // zero first. The same goes for costs and profits below.
      expect(totals.list).toBeGreaterThan(0);
      // The month is passed as the message, to tell which turn of the loop failed.
      expect(totals, month).toEqual(alike(totals, totals.list));
      expect(counts, month).toEqual(alike(counts, counts.list));
      expect(costs.report).toBeGreaterThan(0);
      expect(costs, month).toEqual(alike(costs, costs.report));
      expect(profits.report).toBeGreaterThan(0);
      expect(profits, month).toEqual(alike(profits, profits.report));
    }
  },
);

test("when a sale is voided, all of them follow", async () => {
  const { sales = [], products = [] } = stores.get(demoBakeryId) ?? {};
  // February is the month of the "last minute" sale: half past four UTC on 1 March is still 23:30
  // on 28 February in Lima.
  const before = await figuresOf(sales, products, "2026-02");
  // The voided sale is a new object and the stored one stays as it was. Figures are remembered per
  // object, so changing a sale in place could leave old ones in use.
  const voided = sales.map((sale) =>
    sale.id === "last minute" ? { ...sale, status: "CANCELLED" as const } : sale,
  );
  const { totals, counts } = await figuresOf(voided, products, "2026-02");
  // "last minute" sets nothing but its date, so it has the total that testSale gives by default,
  // and the 9 here has to match that.
  expect(totals).toEqual(alike(totals, sumSoles([before.totals.list, -9])));
  expect(counts).toEqual(alike(counts, before.counts.list - 1));
});
