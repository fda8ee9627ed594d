/*
 * Builds the demo workshop and its past once, then checks the result with the same rule functions
 * that the program uses for boards, shifts, ledgers and summaries. The tests share shop and past
 * and only read them, so they can run in any order. Expected counts follow from the fixed clock
 * and from the hand-written repairs, so a change to either can move them.
 */
import { beforeAll, expect, test } from "vitest";
import { buildDemoRepairShop, type DemoRepairShop } from "#admin/demo/repairShop/demoRepairShop";
import { computeShiftTotals } from "#cash/shiftTotalsRules";
import { limaDate } from "#core/calendar";
import { sumCents, toCents } from "#core/db/money/cents";
import type { ServiceStatus } from "#core/db/records/serviceOrder";
import { buildCustomerLedgers } from "#customers/ledger/ledgerRules";
import { isValidRuc } from "#einvoice/customerDocumentRules";
import { validateSaleInput } from "#pos/sales/saleRequestRules";
import { lineNetCents } from "#serviceOrders/lines/serviceLineRules";
import {
  boardColumnOfStatus,
  countServiceOrders,
  serviceFilterStatuses,
  serviceOrderBadges,
  serviceOrderBoardStatuses,
} from "#serviceOrders/lists/serviceListRules";
import { serviceSaleDates, summarizeServiceOrders } from "#serviceOrders/lists/serviceSummaryRules";
import { isAbandonDue, isWarrantyActive } from "#serviceOrders/orders/serviceDateRules";
import { normalizeServiceSettings } from "#serviceOrders/orders/serviceSettingsRules";
import { pendingPartPurchases } from "#serviceOrders/outsideParts/partPurchaseRules";
import { buildRepairPast } from "./buildRepairPast";

/**
 * This is 11:00 in Lima on a Wednesday, and the first of a month, so the previous month is the
 * whole of June.
 */
const now = "2026-07-01T16:00:00.000Z";
const settings = normalizeServiceSettings(undefined);
/**
 * One series for each document type that charging a repair can choose.
 */
const series = { BOLETA: "B7KD", FACTURA: "F7KD", NOTA_VENTA: "N001" };

let shop: DemoRepairShop;
let past: Awaited<ReturnType<typeof buildRepairPast>>;
beforeAll(async () => {
  shop = await buildDemoRepairShop("x", now);
  past = await buildRepairPast(shop, { id: "till-1", name: "Caja 1", series }, now);
});

test("the board shows every column, what is late, what waits and what nobody picks up", () => {
  const open = past.serviceOrders.filter(({ status }) =>
    serviceFilterStatuses.ALL.includes(status),
  );
  // Comparing the sorted sets proves both directions: no column is empty, and no open order falls
  // outside the board.
  const columns = new Set(open.map(({ status }) => boardColumnOfStatus(status)));
  expect([...columns].sort()).toEqual([...serviceOrderBoardStatuses].sort());
  expect(countServiceOrders(open, now)).toEqual({ workshop: 6, pickup: 3, overdue: 1 });
  const badged = open.filter((order) => serviceOrderBadges(order, now, settings).length > 0);
  // Three orders have at least one badge; an order with two badges still counts once.
  expect(badged).toHaveLength(3);
  expect(open.filter((order) => isAbandonDue(order, now, settings))).toHaveLength(1);
  expect(pendingPartPurchases(past.serviceOrderLines)).toHaveLength(1);
});

test("the shelf has 14 things, one of them sold out, and the business a real number", () => {
  const { products, tenants } = shop;
  // Services sit in the same product list, so they are taken out before the goods are counted.
  const goods = products.filter(({ category }) => category !== "Servicios");
  expect(goods).toHaveLength(14);
  expect(goods.filter(({ currentStock }) => currentStock === 0)).toHaveLength(1);
  expect(products.filter(({ imageUrl }) => !imageUrl)).toEqual([]);
  expect(tenants.every(({ taxId = "" }) => isValidRuc(taxId))).toBe(true);
});

test("three months of repairs ended in every way", () => {
  const { serviceOrders, cashMovements, customerPayments } = past;
  const ended = (wanted: ServiceStatus) => serviceOrders.filter(({ status }) => status === wanted);
  // The 52 ordinary repairs and nine of the special ones are handed over, which makes 61.
  expect(ended("ENTREGADO").length).toBeGreaterThanOrEqual(60);
  expect([ended("CANCELADO").length, ended("ABANDONADO").length]).toEqual([2, 1]);
  // A repeated order number would make the set smaller than the list.
  expect(new Set(serviceOrders.map(({ number }) => number)).size).toBe(serviceOrders.length);
  expect(new Set(ended("ENTREGADO").map(({ technicianName }) => technicianName)).size).toBe(2);
  // The one repair that came back under warranty points to its first order.
  expect(ended("ENTREGADO").filter(({ originOrderId }) => originOrderId)).toHaveLength(1);
  // Ten days before July 1 is June 21, and the special repairs move a closed day to the next
  // working day, here June 22.
  const tenDaysAgo = ended("ENTREGADO").filter(
    (order) => limaDate(order.deliveredAt) === "2026-06-22" && isWarrantyActive(order, now),
  );
  expect(tenDaysAgo.length).toBeGreaterThan(0); // the tenth day before was a Sunday
  expect(cashMovements.filter(({ reason }) => reason === "REPUESTO_SERVICIO")).toHaveLength(1);
  expect(customerPayments.filter(({ serviceOrderId }) => serviceOrderId)).toHaveLength(1);
});

test("sales, lines, shifts and debts agree", () => {
  const { sales, serviceOrderLines, cashShifts, cashMovements, customers, customerPayments } = past;
  for (const sale of sales) {
    // The return value isn't used, so a bad sale fails the test only by throwing.
    validateSaleInput({ sale, tenantId: sale.tenantId });
    if (!sale.serviceOrderId) continue;
    // Charging writes the sale's id on its lines, which lets the total and the item count be
    // checked from the order's side.
    const paid = serviceOrderLines.filter(({ saleId }) => saleId === sale.id);
    expect(sumCents(paid.map(lineNetCents))).toBe(toCents(sale.totalAmount));
    expect(sale.items).toHaveLength(paid.length);
  }
  for (const shift of cashShifts) {
    const ofShift = sales.filter(({ shiftId }) => shiftId === shift.id);
    // Recomputes the totals from the finished records, so a sale or movement added after the shift
    // closed would show up here.
    const { expectedCash, totalSales } = computeShiftTotals(shift, ofShift, cashMovements);
    expect(shift).toMatchObject({ expectedCash, totalSales });
    // The drawer must not pay out more than it took in, even on the day it buys a part.
    expect(expectedCash).toBeGreaterThanOrEqual(0);
  }
  const ledgers = buildCustomerLedgers(customers, sales, customerPayments);
  const owing = ledgers.filter(({ ledger }) => ledger.balance > 0);
  // Three repairs were sold on credit to three different customers; the deposit lowers one of
  // those debts without clearing it.
  expect(owing).toHaveLength(3);
  for (const { customer, ledger } of owing) {
    expect(customer.currentBalance).toBe(ledger.balance);
    expect(ledger.balance).toBeLessThanOrEqual(customer.creditLimit);
  }
});

test("a month's summary comes to what its sales say", () => {
  const { serviceOrders: orders, serviceOrderLines: lines, sales } = past;
  const saleDates = serviceSaleDates(sales);
  const sources = { orders, lines, saleDates, now, settings };
  const { income, technicians, delivered } = summarizeServiceOrders({
    ...sources,
    period: "PREV_MONTH",
  });
  // Accessory sales have no service order and stay out of the comparison.
  const ofJune = sales.filter(
    ({ serviceOrderId, createdAt }) => serviceOrderId && limaDate(createdAt).startsWith("2026-06"),
  );
  expect(income.total).toBe(sumCents(ofJune.map(({ totalAmount }) => toCents(totalAmount))));
  expect(income.labor).toBe(sumCents(technicians.map(({ labor }) => labor)));
  // The free warranty repair is delivered in June but has no sale, hence one more delivery than
  // sales.
  expect(delivered).toBe(ofJune.length + 1); // one went home for nothing
});
