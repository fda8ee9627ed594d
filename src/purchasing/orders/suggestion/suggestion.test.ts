/*
 * Tests the way from past sales to order lines: velocity and weekly sums, the suggested packs, the
 * settings behind them, and the rows and lines built from it all. A fixed moment, one product
 * called rice and one order line of five boxes serve as shared data, and the tests change copies
 * of them. Most expected numbers can be worked out by hand from the inputs.
 */
import { expect, test } from "vitest";
import type { PurchaseOrder, PurchaseOrderLine } from "#core/db/records/purchase";
import { testProduct } from "../../../../testing/records";
import { buildOrderLines, buildReorderRows } from "./reorderRowRules";
import {
  reorderPackLabel,
  reorderPackSize,
  reorderSettings,
  suggestReorder,
  unitsOnOrder,
} from "./reorderSuggestionRules";
import {
  computeSalesVelocity,
  reorderPeriod,
  type StoreSaleLines,
  trendOf,
  weeklySalesByProduct,
} from "./salesVelocityRules";

/**
 * Without a zone in the text, this is read as the local time of the machine. Days are counted back
 * from here, so each test sale falls at the same hour.
 */
const now = new Date("2026-03-11T15:00:00");
const defaults = { leadTimeDays: 2, orderEveryDays: 7, safetyFactor: 1.65 };

/** Units of rice by days before today; the store is open on each of them. */
function sold(unitsByDay: readonly (readonly [daysAgo: number, units: number])[]): StoreSaleLines {
  // The days ago double as the sale's id, so a day may be given only once. A day with 0 units
  // still has its sale and so counts as open.
  const days = unitsByDay.map(([daysAgo, units]) => {
    const time = new Date(now);
    time.setDate(time.getDate() - daysAgo);
    return { id: `${daysAgo}`, createdAt: time.toISOString(), units };
  });
  return {
    sales: days.map(({ id, createdAt }) => ({ id, createdAt, status: "COMPLETED" })),
    lines: days.map(({ id, units }) => ({ saleId: id, productId: "rice", units })),
  };
}

test("sold on 10 of 20 open days, 3 each: closed days, today and cancelled sales don't count", () => {
  const period = reorderPeriod(now);
  // Sales on 1, 3, 5 up to 39 days ago, with 3 units on every second one: 30 units over 20 open
  // days make 1.5 a day. The squares add up to 90, and 90 / 20 - 1.5² = 2.25, whose root is the
  // deviation of 1.5. The last 14 days hold 7 open ones and 9 units; 9/7 is about 0.857 of the
  // average, just above the 0.85 below which a trend is DOWN.
  const days = Array.from(
    { length: 20 },
    (_, index) => [2 * index + 1, index % 2 ? 3 : 0] as const,
  );
  // Today lies after the period, which ends at last midnight, and 57 days ago lies one day before
  // its 56 days begin. Either would show at once with its 90 units.
  const data = sold([...days, [0, 90], [57, 90]]);
  // Ten days before now, when nothing else was sold: if it counted, it would add an open day as
  // well as its 50 units.
  const cancelled = {
    id: "void",
    createdAt: "2026-03-01T15:00:00.000Z",
    status: "CANCELLED",
  } as const;
  const withCancelled = {
    sales: [...data.sales, cancelled],
    lines: [...data.lines, { saleId: "void", productId: "rice", units: 50 }],
  };
  expect(computeSalesVelocity(withCancelled, period).get("rice")).toMatchObject({
    totalUnits: 30,
    dailyAverage: 1.5,
    dailyStdDev: 1.5,
    recentDailyAverage: 9 / 7,
    trend: "FLAT",
  });
  // Eight sums with the oldest week first. The earliest units, from 39 days ago, fall on day 17 of
  // the period counted from 0, and so in the third week.
  expect(weeklySalesByProduct(withCancelled, period).get("rice")).toEqual([0, 0, 3, 6, 6, 6, 3, 6]);
});

test("within one week everything is recent, so nothing rises or falls", () => {
  // The period of 7 days is shorter than the 14 recent ones, so the recent part starts at day 0
  // and covers it all. Both averages are 10 units over 2 open days.
  const velocity = computeSalesVelocity(
    sold([
      [1, 9],
      [6, 1],
    ]),
    reorderPeriod(now, 1),
  ).get("rice");
  expect(velocity).toMatchObject({ dailyAverage: 5, recentDailyAverage: 5, trend: "FLAT" });
  // The limits themselves are still FLAT. An average of 0 is dealt with before the division, and
  // any recent sale then means UP.
  expect([
    trendOf(1.16, 1),
    trendOf(1.15, 1),
    trendOf(0.84, 1),
    trendOf(1, 0),
    trendOf(0, 0),
  ]).toEqual(["UP", "FLAT", "DOWN", "UP", "FLAT"]);
});

// In the first row the target is 4 × 9 days plus 1.65 × 2 × √2, about 40.67; less 10 in stock and
// 12 on order, 18.67 are needed, which is 2 packs of 12. The fourth row needs a hair over 12 units
// and must not get a second pack for it. In the sixth, -5 on order counts as 0 and the surplus of
// 11.2 is rounded down. NaN fails both comparisons, so nothing is suggested and nothing is left
// over.
test.each([
  // average, deviation, stock, on order, pack, factor: packs, surplus
  [4, 2, 10, 12, 12, 1.65, 2, 0],
  [1, 0, 20, 0, 1, 1.65, 0, 11],
  [1, 0, 9, 0, 12, 1.65, 0, 0],
  [1, 0, -3.0000000001, 0, 12, 1.65, 1, 0], // 12.0000000001 units
  [1, 0, 9.5, 0, 1, 1.65, 0, 0],
  [1, 0, 20.2, -5, 1, 1.65, 0, 11],
  [4, 2, 36, 0, 12, 0, 0, 0], // without safety stock the target is 36
  [4, 2, 36, 0, 12, 1.65, 1, 0],
  [4, 2, Number.NaN, 0, 12, 1.65, 0, 0],
])("selling %d a day (±%d) with %d there and %d on order, by packs of %d", (...values) => {
  const [dailyAverage, dailyStdDev, stock, onOrder, packSize, safetyFactor, packs, surplus] =
    values;
  const velocity = { dailyAverage, dailyStdDev };
  const settings = { ...defaults, safetyFactor };
  expect(suggestReorder(velocity, { stock, onOrder, packSize }, settings)).toMatchObject({
    suggestedPacks: packs,
    suggestedUnits: packs * packSize,
    surplusUnits: surplus,
  });
});

test("what was typed comes before the supplier's own days, and nonsense is as good as nothing", () => {
  const supplier = { leadTimeDays: 4, orderEveryDays: 14 };
  expect(reorderSettings(undefined, {})).toEqual(defaults);
  // A typed 0 is a real answer and stays, as only a missing value is passed over. The days between
  // orders weren't typed and come from the supplier.
  expect(reorderSettings(supplier, { leadTimeDays: 0, safetyFactor: 0 })).toEqual({
    leadTimeDays: 0,
    orderEveryDays: 14,
    safetyFactor: 0,
  });
  // A negative value goes straight to the default.
  expect(reorderSettings({ leadTimeDays: -1 }, {})).toEqual(defaults);
});

const box = { id: "box", name: "Caja", unitsPerPackage: 12, price: 30 };
const rice = testProduct({ id: "rice", name: "Arroz", supplierId: "andes", packagings: [box] });
/**
 * Five boxes of 12: the quantity is in base units, the 3600 cents are for one box.
 */
const line: PurchaseOrderLine = {
  id: "line-rice",
  productId: "rice",
  quantity: 60,
  unitCostCents: 3600,
  packSize: 12,
  packLabel: "Caja x 12",
  suggestedUnits: 60,
};
const order = (fields: Partial<PurchaseOrder>) =>
  ({ id: "order", status: "ORDERED", lines: [line], ...fields }) as PurchaseOrder;

test("products come by their largest packaging; those sold by weight have none", () => {
  const pallet = { ...box, name: "Plancha", unitsPerPackage: 24 };
  // Its packaging is there but isn't used, since the product is sold in fractions; the pack is
  // then one of its own unit.
  const byWeight = testProduct({ unit: "KG", allowFractionalSale: true, packagings: [box] });
  const packOf = (product: typeof rice) => [reorderPackSize(product), reorderPackLabel(product)];
  expect(packOf({ ...rice, packagings: [box, pallet] })).toEqual([24, "Plancha x 24"]);
  expect(packOf(byWeight)).toEqual([1, "KG"]);
  expect(packOf(testProduct({ unit: "GR" }))).toEqual([1000, "KG"]);
});

test("only confirmed orders are on their way, without what came and without the edited one", () => {
  // Of its 60 units 48 have come, so 12 are still on their way. With the 60 of the first order
  // that makes 72, and the one in status RFQ adds nothing.
  const part = order({ id: "part", status: "PARTIAL", lines: [{ ...line, receivedQuantity: 48 }] });
  const orders = [order({}), part, order({ id: "asked", status: "RFQ" })];
  expect(unitsOnOrder(orders).get("rice")).toBe(72);
  expect(unitsOnOrder(orders, "order").get("rice")).toBe(12);
});

test("a supplier's rows: its own products, what it once sold, and what the order holds already", () => {
  const product = (id: string, supplierId?: string) =>
    testProduct({ id, name: id, costPrice: 2, ...(supplierId && { supplierId }) });
  // Costs of one base unit. The rows below give them as 250 and 200 cents, so packCostCents does
  // more than turn them into cents.
  const price = { lastUnitCost: 2.95, previousUnitCost: 2.36, lastAt: "2026-03-01" };
  // One product for each rule: "rice" names this supplier, "bought" names none but has a last
  // price, "unknown" has neither, "moved" has a price but names another supplier, and "pack" is a
  // combo.
  const source = {
    products: [
      ...[rice, product("bought"), product("unknown"), product("moved", "other")],
      { ...product("pack", "andes"), combo: {} as never },
    ],
    supplier: { id: "andes" },
    velocity: new Map(),
    orders: [],
    lastPrices: new Map([
      ["bought", price],
      ["moved", price],
    ]),
    settings: defaults,
  };
  const rows = buildReorderRows(source);
  expect(rows.map(({ productId }) => productId)).toEqual(["rice", "bought"]);
  // Rice has no last price, so its cost is worked out from the product's own cost price for a box
  // of 12, and is marked as an estimate.
  expect(rows[0]).toMatchObject({ costCents: 2136, costIsEstimate: true });
  expect(rows[1]).toMatchObject({ costCents: 250, previousCostCents: 200, costIsEstimate: false });

  // Being on the edited order is enough to bring "moved" in, although it still names another
  // supplier.
  const editedOrder = order({ lines: [{ ...line, productId: "moved" }] });
  const ids = buildReorderRows({ ...source, editedOrder }).map(({ productId }) => productId);
  expect(ids).toEqual(["rice", "bought", "moved"]);
});

test("an order of boxes of 12 stays one when the product gets a larger box", () => {
  const rows = buildReorderRows({
    products: [{ ...rice, packagings: [box, { ...box, unitsPerPackage: 24 }] }],
    supplier: { id: "andes" },
    velocity: new Map(),
    orders: [],
    lastPrices: new Map(),
    settings: defaults,
    editedOrder: order({ status: "DRAFT" }),
  });
  // The pack, its label and the cost come from the agreed line, and 5 × 12 gives its 60 units
  // again. Only suggestedUnits is worked out afresh, from a product without sales, and so is 0.
  const [saved] = buildOrderLines(rows, new Map([["rice", 5]]));
  expect(saved).toEqual({ ...line, suggestedUnits: 0 });
  // An explicit 0 leaves the product out of the order.
  expect(buildOrderLines(rows, new Map([["rice", 0]]))).toEqual([]);
});
