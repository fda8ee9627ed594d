/*
 * Runs small hand-made sales and losses through the whole chain, from tally to report figures, and
 * compares the results with numbers worked out by hand. The cases share one small catalogue whose
 * costs and categories are chosen to reach the edges: a cost with four decimals, a cost of zero,
 * an empty category. Most go through metricsOf, while the category and cost of a single line are
 * checked directly. Changing a catalogue entry therefore moves the expected figures of several
 * tests.
 */
import { expect, test } from "vitest";
import type { Sale, SaleItem } from "#core/db/records/sale";
import type { StockAdjustment } from "#core/db/records/stock";
import { testProduct, testSale, testSaleItem } from "../../../testing/records";
import { tallyAtOnce } from "../salesTallyRules";
import { reportLineCostBasis } from "./lineCostRules";
import { preferredPayment } from "./paymentStatRules";
import { reportMetrics } from "./reportMetricRules";

/**
 * The four decimals matter: rounded to 0.08 first, 3000 pieces would cost 240 and not 254.70.
 */
const roll = testProduct({ id: "roll", name: "Pan", category: "Panes", costPrice: 0.0849 });
const soda = testProduct({ id: "soda", name: "Gaseosa", category: "Bebidas", costPrice: 2 });
/**
 * The empty category exercises the fallbacks, and SIZES makes its packages rank apart. Its cost is
 * the default of testProduct, which a case below expects to be 2.1.
 */
const pizza = testProduct({ id: "pizza", name: "Pizza", category: "", saleMode: "SIZES" });
const breakfast = testProduct({ id: "breakfast", category: "Combos", costPrice: 2.1698 });
/**
 * A cost price of 0 stands for an unknown cost here, so its sales are expected under
 * salesWithoutCost and not as pure profit.
 */
const dish = testProduct({ id: "dish", category: "Platos", costPrice: 0 });
const products = [roll, soda, pizza, breakfast, dish];

/**
 * The name is emptied so that it has to come from the catalogue, unless a case gives its own.
 */
const line = (productId: string, fields: Partial<SaleItem>) =>
  testSaleItem({ productId, productName: "", ...fields });
/**
 * The map of service costs is empty, so repair lines tested through here have no noted cost.
 */
const metricsOf = (sales: readonly Sale[], losses: readonly StockAdjustment[] = []) =>
  reportMetrics(tallyAtOnce(sales), losses, products, new Map());

test("costs keep their four decimals until they are added up", () => {
  const sales = Array.from({ length: 300 }, () =>
    testSale({ totalAmount: 2, items: [line("roll", { quantity: 10, subtotal: 2 })] }),
  );
  // 300 sales of 10 pieces are 3000 × 0.0849 = 254.70 of cost against 600 of sales, which leaves
  // 345.30, or 57.55 percent, shown as 57.6.
  const { cogsProfitMetrics, categoryProfitability } = metricsOf(sales);
  expect(cogsProfitMetrics).toEqual({
    totalCostOfGoodsSold: 254.7,
    grossProfit: 345.3,
    grossMarginPct: "57.6",
    salesWithoutCost: 0,
  });
  expect(categoryProfitability).toMatchObject([
    { category: "Panes", sales: 600, cost: 254.7, count: 3000, profit: 345.3, margin: "57.6" },
  ]);
});

// Each row holds a name, the items of one sale, the overall figures and the figures by category.
// In the first, the noted costs count before the present one: 2 × 1.5 + 1.8 + 2 = 6.8, and 12 −
// 6.8 leaves 5.2. In the second, the 30 of the dish stay out of both profit and margin, so the
// margin is 4 of 8, not 4 of 38.
test.each<[string, Sale["items"], object, object[]]>([
  [
    "bought dearer since",
    [
      line("soda", { quantity: 2, subtotal: 6, unitCost: 1.5 }),
      line("soda", { quantity: 1, subtotal: 3, unitCost: 1.8 }),
      line("soda", { quantity: 1, subtotal: 3 }), // by a till that noted no cost
    ],
    { totalCostOfGoodsSold: 6.8, grossProfit: 5.2, grossMarginPct: "43.3", salesWithoutCost: 0 },
    [{ category: "Bebidas", profit: 5.2, margin: "43.3" }],
  ],
  [
    "partly without a cost",
    [line("dish", { subtotal: 30 }), line("soda", { quantity: 2, subtotal: 8 })],
    { totalCostOfGoodsSold: 4, grossProfit: 4, grossMarginPct: "50.0", salesWithoutCost: 30 },
    [
      { category: "Platos", sales: 30, salesWithoutCost: 30, profit: null, margin: null },
      { category: "Bebidas", sales: 8, salesWithoutCost: 0, profit: 4, margin: "50.0" },
    ],
  ],
  [
    "dishes alone",
    [line("dish", { subtotal: 113.5 })],
    { totalCostOfGoodsSold: 0, grossProfit: null, grossMarginPct: null, salesWithoutCost: 113.5 },
    [{ category: "Platos", profit: null, margin: null }],
  ],
  [
    "labour, which may cost nothing",
    [line("servicio-1", { subtotal: 50, serviceOrderLineId: "1", isService: true })],
    { totalCostOfGoodsSold: 0, grossProfit: 50, grossMarginPct: "100.0", salesWithoutCost: 0 },
    [{ profit: 50, margin: "100.0" }],
  ],
])("profit is what is left of sales whose cost is known: %s", (_case, items, all, categories) => {
  // The amount of the sale is added up from its lines, so that sales and profit are measured
  // against the same sum in each row.
  const totalAmount = items.reduce((sum, { subtotal }) => sum + subtotal, 0);
  const metrics = metricsOf([testSale({ totalAmount, items })]);
  expect(metrics.cogsProfitMetrics).toEqual(all);
  // Only the fields named in a row are compared, but the number of categories and their order must
  // match too.
  expect(metrics.categoryProfitability).toMatchObject(categories);
});

test("a combo costs once, whatever it holds, and the costs of the categories add up", () => {
  // The parts of the combo carry comboParentId and a subtotal of 0, and they must add no cost of
  // their own. Three combos cost 3 × 2.1698 = 6.5094, and the loose roll adds 0.0849.
  const items = [
    line("breakfast", { id: "combo", comboType: "VIRTUAL", quantity: 3, subtotal: 12 }),
    line("roll", { comboParentId: "combo", quantity: 6, subtotal: 0 }),
    line("soda", { comboParentId: "combo", quantity: 3, subtotal: 0 }),
    line("roll", { quantity: 1, subtotal: 0.5 }),
  ];
  const { cogsProfitMetrics, categoryProfitability } = metricsOf([
    testSale({ totalAmount: 12.5, items }),
  ]);
  expect(cogsProfitMetrics.totalCostOfGoodsSold).toBe(6.59); // 6.5094 and 0.0849
  // The rounded categories give 6.51 + 0.08 = 6.59, the same as the total. Drinks keep a row at 0
  // although they were only sold inside the combo.
  expect(categoryProfitability.map(({ category, cost }) => [category, cost])).toEqual([
    ["Combos", 6.51],
    ["Panes", 0.08],
    ["Bebidas", 0],
  ]);
});

// Each row gives the fields of a line, then the category and unit cost expected. Order line "1"
// has a noted cost of 30 and "2" has none. Labour keeps its own category even when its product id
// is in the catalogue, but then takes the product's cost of 2. A part that is in the catalogue
// keeps the category and cost of its product, whatever the repair noted.
test.each<[string, Partial<SaleItem>, string, number | null]>([
  ["labour", { serviceOrderLineId: "1", isService: true }, "Servicio técnico: mano de obra", 30],
  [
    "labour that nobody priced",
    { serviceOrderLineId: "2", isService: true, productId: "soda" },
    "Servicio técnico: mano de obra",
    2,
  ],
  [
    "a part from elsewhere",
    { serviceOrderLineId: "1" },
    "Servicio técnico: repuestos de afuera",
    30,
  ],
  ["a part of the shop", { serviceOrderLineId: "1", productId: "soda" }, "Bebidas", 2],
  [
    "a part from elsewhere that nobody priced",
    { serviceOrderLineId: "2" },
    "Servicio técnico: repuestos de afuera",
    null,
  ],
  ["a product that is gone", {}, "Otros", null],
  ["a product without a category", { productId: "pizza" }, "Otros", 2.1],
])("%s has its category and its cost", (_case, fields, category, costPrice) => {
  const byId = new Map(products.map((product) => [product.id, product]));
  // The id "gone" is not in the catalogue, so a row without a productId tests a product that can't
  // be found.
  const sold = testSaleItem({ productId: "gone", ...fields });
  expect(reportLineCostBasis(sold, byId, new Map([["1", 30]]))).toEqual({ category, costPrice });
});

test("payments count for what they brought, and each way of paying once", () => {
  const pay = (method: "CASH" | "YAPE" | "CREDIT", amount: number) => ({
    id: method,
    method,
    amount,
  });
  // The change comes off the cash: 80 − 20 = 60. With 40 by Yape and 20 on credit the whole is
  // 120, which gives 50.0, 33.3 and 16.7 percent. The first sale counts once under each of its two
  // methods and not as mixed.
  const { paymentStats } = metricsOf([
    testSale({ totalAmount: 100, payments: [pay("CASH", 80), pay("YAPE", 40)], changePEN: 20 }),
    testSale({ totalAmount: 20, payments: [pay("CREDIT", 20)] }),
  ]);
  expect(
    paymentStats.map(({ label, total, count, percentage, avgTicket }) =>
      [label, total, count, percentage, avgTicket].join(" "),
    ),
  ).toEqual([
    "Efectivo 60 1 50.0 60.00",
    "Yape / Plin 40 1 33.3 40.00",
    "Fiado (por cobrar) 20 1 16.7 20.00",
    "Tarjeta Débito/Crédito 0 0 0.0 0.00",
    "Pago Mixto 0 0 0.0 0.00",
  ]);
  // Credit has the largest sum here but is still owed, so it can't be the preferred payment. The
  // share is taken without it as well: 30 of 40 is 75.0 percent.
  const owedMost = metricsOf([
    testSale({ totalAmount: 30, payments: [pay("CASH", 30)] }),
    testSale({ totalAmount: 10, payments: [pay("YAPE", 10)] }),
    testSale({ totalAmount: 90, payments: [pay("CREDIT", 90)] }),
  ]);
  expect(preferredPayment(owedMost.paymentStats)).toEqual({
    label: "Efectivo",
    total: 30,
    percentage: "75.0",
  });
  // With no payments there is no preferred one, and the result is null instead of a row of zeros.
  expect(preferredPayment(metricsOf([]).paymentStats)).toBeNull();
});

test("each size is ranked by itself, and packages count what they hold", () => {
  // A size takes 8 stock units, so counting what it holds would give 16 for two large pizzas where
  // 2 is expected.
  const size = (id: string, name: string, subtotal: number) =>
    line("pizza", { packagingId: id, packagingName: name, stockUnits: 8, quantity: 1, subtotal });
  // The two large pizzas differ in productName only. They must still merge, because the key uses
  // the ids and the shown name comes from the catalogue.
  const items = [
    size("s", "Personal", 12),
    { ...size("l", "Familiar", 30), productName: "Pizza (Sin cebolla)" }, // as one guest wanted it
    size("l", "Familiar", 30),
    line("soda", {
      packagingId: "x6",
      packagingName: "x6",
      stockUnits: 6,
      quantity: 1,
      subtotal: 15,
    }),
  ];
  // The large size earns 30 + 30 = 60 and leads, the pack counts as 6 sodas for 15, and the small
  // size comes last with 12.
  const { topProductsRanking } = metricsOf([testSale({ items })]).rankingMetrics;
  expect(
    topProductsRanking.map(({ id, name, category, unitsSold, totalRevenue }) =>
      [id, name, category, unitsSold, totalRevenue].join(", "),
    ),
  ).toEqual([
    "pizza:l, Pizza Familiar, Panes, 2, 60",
    "soda, Gaseosa, Bebidas, 6, 15",
    "pizza:s, Pizza Personal, Panes, 1, 12",
  ]);
});

test("the same labour counts together, whatever repair it was part of", () => {
  // The product ids differ from repair to repair and are not in the catalogue, so only the shared
  // productName can bring the two lines together.
  const labour = (id: string) =>
    line(`servicio-${id}`, {
      ...{ productName: "Mano de obra: Cambio de conector", isService: true },
      ...{ serviceOrderLineId: id, quantity: 1, subtotal: 40 },
    });
  const { topProductsRanking } = metricsOf([
    testSale({ items: [labour("1")] }),
    testSale({ items: [labour("2")] }),
  ]).rankingMetrics;
  // Two repairs at 40 each must give a single row of 80. A second row would fail, since the length
  // of the list is compared too.
  expect(topProductsRanking).toMatchObject([
    { category: "Servicio técnico: mano de obra", unitsSold: 2, totalRevenue: 80 },
  ]);
});

test("hours and weekdays are those of Lima, and the night lasts until six", () => {
  const at = (createdAt: string) => testSale({ createdAt });
  // Lima is five hours behind UTC, so the first sale falls on the evening before. The last two are
  // at 06:00 and 12:00, the first moments of morning and afternoon, which pins down both limits.
  const { hourlyBreakdown, rankingMetrics } = metricsOf([
    at("2026-07-06T04:30:00.000Z"), // Sunday, 23:30
    at("2026-07-06T08:00:00.000Z"), // Monday, 03:00
    at("2026-07-06T11:00:00.000Z"),
    at("2026-07-06T17:00:00.000Z"),
  ]);
  expect(hourlyBreakdown.map(({ id, count }) => [id, count])).toEqual([
    ["MORNING", 1],
    ["AFTERNOON", 1],
    ["NIGHT", 2],
  ]);
  // Monday comes first, so the single Sunday sale stands last.
  expect(rankingMetrics.salesByDayOfWeek.map(({ count }) => count)).toEqual([3, 0, 0, 0, 0, 0, 1]);
  expect(rankingMetrics.peakDay.name).toBe("Lunes");
});

test("waste is grouped by its reason, at what it cost then", () => {
  // The reason also serves as the id, and the fields the waste figures don't read are left empty
  // or fixed.
  const loss = (reason: string, quantity: number, costImpact: number): StockAdjustment => ({
    ...{ id: reason, tenantId: "1", itemType: "PRODUCT", itemId: "roll", itemName: "Pan" },
    ...{ unit: "UND", authorizedBy: "", createdAt: "", reason, quantity, costImpact },
  });
  // Two reasons share one group, and 0.1 + 0.2 must give exactly 0.3, which plain floating-point
  // addition would miss. ROBO_HURTO has no group of its own and lands in OTRO, which then has the
  // highest cost.
  const { wasteMetrics } = metricsOf(
    [],
    [
      loss("FALLA_HORNO", 2.5, 0.1),
      loss("DEFECTO_FABRICA", 2.5, 0.2),
      loss("ROBO_HURTO", 1, 9),
      loss("VENCIMIENTO", 0.1, 1),
    ],
  );
  const { wasteByReason, ...sums } = wasteMetrics;
  expect(sums).toEqual({
    totalWasteCost: 10.3,
    totalWasteUnits: 6.1,
    wasteRecordsCount: 4,
    topReasonLabel: "Otro Descarte",
  });
  // The last number is units and not records: the first group has 2.5 + 2.5 = 5 from two records.
  // Groups without losses stay in the list with zeros.
  expect(wasteByReason.map(({ id, total, count }) => [id, total, count])).toEqual([
    ["FALLA_OPERATIVA", 0.3, 5],
    ["ROTURA", 0, 0],
    ["VENCIMIENTO", 1, 0.1],
    ["MUESTRA", 0, 0],
    ["MERMA_DESPACHO", 0, 0],
    ["OTRO", 9, 1],
  ]);
});

test("without sales there is nothing to divide by", () => {
  const metrics = metricsOf([]);
  // No sales at all give "0.0", unlike sales whose cost is unknown, which give null.
  expect(metrics.cogsProfitMetrics.grossMarginPct).toBe("0.0");
  expect(metrics.categoryProfitability).toEqual([]);
  // These four ways of paying are listed even at zero, while credit has no row when nothing was
  // sold on credit.
  expect(metrics.paymentStats.map(({ id, avgTicket }) => [id, avgTicket])).toEqual([
    ["CASH", "0.00"],
    ["YAPE", "0.00"],
    ["CARD", "0.00"],
    ["MIXED", "0.00"],
  ]);
  expect(metrics.wasteMetrics.topReasonLabel).toBe("Sin mermas");
  expect(metrics.rankingMetrics).toMatchObject({ maxProductRevenue: 1, peakDay: { dayIndex: 1 } });
});
