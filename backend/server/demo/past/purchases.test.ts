import { beforeAll, expect, test } from "vitest";
import { demoBakeryId, demoBranchId } from "#admin/demo/demoStoreIds";
import { stockUnitsOf } from "#catalog/saleLineRules";
import { daysBetween, inTimeOrder, limaDate } from "#core/calendar";
import { sumSoles } from "#core/db/money/soles";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { purchaseStatusLabels } from "#purchasing/orders/orderStatusRules";
import { orderByReceipts } from "#purchasing/orders/receivedOrderRules";
import { buildDemoBusiness, buildDemoPast, type DemoBusiness } from "../demoBusiness";
import { limaMoment, type PastRecords } from "./storePast";

let business: DemoBusiness;
let past: PastRecords;

beforeAll(async () => {
  business = await buildDemoBusiness("pan de ayer", "2026-03-10");
  const codes = new Map([demoBakeryId, demoBranchId].map((id) => [id, "7KD"]));
  const now = limaMoment("2026-03-10", 15 * 60);
  const pasts = await buildDemoPast(business, { id: "1", name: "1" }, codes, now);
  past = pasts.get(demoBakeryId) as PastRecords;
  expect(pasts.get(demoBranchId)?.purchaseReceipts).toEqual([]);
});

test("four suppliers bring goods twice a week, dearer now and then, and the market sells without a RUC", () => {
  const { purchaseReceipts: receipts } = past;
  const ofSuppliers = receipts.filter(({ supplierId }) => supplierId);
  const days = ofSuppliers.map(({ createdAt }) => limaDate(createdAt));
  expect(ofSuppliers.length / (daysBetween("2025-02-01", "2026-03-09") / 7)).toBeCloseTo(2, 0);
  expect(new Set(days).size).toBe(days.length);
  expect(new Set(ofSuppliers.map(({ supplierRuc }) => supplierRuc))).toEqual(
    new Set(business.shop.suppliers?.map(({ ruc }) => ruc)),
  );
  expect(receipts.filter(({ supplierRuc }) => !supplierRuc).length).toBeGreaterThan(20);

  const flour = ofSuppliers.flatMap(({ items }) =>
    items.filter(({ enteredUnit }) => enteredUnit === "Saco"),
  );
  expect(new Set(flour.map(({ unitPrice }) => unitPrice))).toEqual(
    new Set([2.366, 2.444, 2.522, 2.6]),
  );
  expect(flour[0]).toMatchObject({ quantity: 50, enteredQuantity: 1, subtotal: 118.3 });
  for (const { items, totalAmount } of receipts) {
    expect(totalAmount).toBe(sumSoles(items.map(({ subtotal }) => subtotal)));
  }
});

test("what was bought and sold explains the stock of today, which never fell below zero", () => {
  const bought = business.shop.products.filter(({ supplierId }) => supplierId);
  expect(bought.map(({ name, currentStock }) => [name, currentStock])).toEqual([
    ["Agua Mineral 625 ml", 72],
    ["Arroz Extra 1 kg", 26],
  ]);
  for (const { id, currentStock } of bought) {
    const moves = [
      ...past.purchaseReceipts.flatMap(comingIn(id)),
      ...past.sales.flatMap(goingOut(id)),
    ];
    moves.sort(([a], [b]) => inTimeOrder(a, b));
    const opening = moves.reduce((stock, [, units]) => stock - units, currentStock);
    expect(opening).toBeGreaterThanOrEqual(0);
    expect(opening).toBeLessThan(100);
    let stock = opening;
    for (const [, units] of moves) {
      stock += units;
      expect(stock).toBeGreaterThanOrEqual(0);
    }
  }
});

test("the orders of two months stand in every status, as their receipts have them, and one is late", () => {
  const { purchaseOrders: orders, purchaseReceipts } = past;
  expect(new Set(orders.map(({ status }) => status))).toEqual(
    new Set(Object.keys(purchaseStatusLabels)),
  );
  const late = orders.filter(
    ({ status, expectedDate = "" }) => status === "ORDERED" && expectedDate < "2026-03-10",
  );
  expect(late).toHaveLength(1);
  for (const order of orders) {
    const receipts = purchaseReceipts.filter(({ purchaseOrderId }) => purchaseOrderId === order.id);
    expect(orderByReceipts(order, receipts)).toEqual(order);
  }
});

type Move = readonly [at: string, units: number];

const comingIn =
  (id: string) =>
  ({ items, createdAt }: PurchaseReceipt): Move[] =>
    items.flatMap(({ productId, quantity }) => (productId === id ? [[createdAt, quantity]] : []));

const goingOut =
  (id: string) =>
  ({ items, createdAt, status }: PastRecords["sales"][number]): Move[] =>
    status === "CANCELLED"
      ? []
      : items.flatMap((item) => (item.productId === id ? [[createdAt, -stockUnitsOf(item)]] : []));
