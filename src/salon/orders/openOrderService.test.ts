import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { OrderLine } from "#core/db/records/salon";
import { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import { buildSaleItems, buildSaleRecord } from "#pos/sales/posSaleBuilder";
import {
  testProduct,
  testShift,
  testStoreId,
  testTenant,
  testUser,
} from "../../../testing/records";
import {
  newTestLine,
  newTestOrder,
  salonScope,
  testOrder,
  testOrderLine,
  testTable,
} from "../../../testing/salonRecords";
import { openTestTill } from "../../../testing/testTill";
import { OpenOrderService } from "./openOrderService";
import { orderLinesToCart } from "./orderCartRules";
import { unpaidLines } from "./orderLineRules";

const now = "2026-07-01T19:00:00.000Z";
const actor = { actorId: "waiter-1", now };

let till: ReturnType<typeof openTestTill>;
let orders: OpenOrderService;
beforeEach(async () => {
  till = openTestTill();
  const { db } = till;
  orders = new OpenOrderService(db, till.sales);
  await db.tenants.add(testTenant());
  await db.cashShifts.add(testShift());
  await db.products.bulkAdd([
    testProduct({ id: "beer", name: "Cerveza", price: 8, currentStock: 10 }),
    testProduct({ id: "steak", name: "Lomo", price: 30.5, isMenuItem: true, currentStock: 0 }),
  ]);
  await db.diningTables.bulkAdd([testTable(), testTable({ id: "table-5", number: 5 })]);
});

afterEach(() => {
  vi.useRealTimers();
});

const beer = newTestLine({ id: "beer-1", productId: "beer", quantity: 2, unitPriceCents: 800 });
const steak = newTestLine({ id: "steak-1", productId: "steak", unitPriceCents: 3050 });
const linesOf = async (orderId = "order-1") => (await orders.getOrder(salonScope, orderId)).lines;

/** What the checkout hands over for these lines. */
async function charge(lines: readonly OrderLine[], saleId: string, at = now) {
  const products = await till.db.products.toArray();
  const input = {
    saleId,
    targetTenantId: testStoreId,
    shiftId: "shift-1",
    cashierId: "user-1",
    cashierName: "Rosa",
    documentType: "NOTA_VENTA",
    series: "N001",
    correlative: 1,
    method: "CASH",
    now,
  } as const;
  const items = buildSaleItems(saleId, orderLinesToCart(lines, products));
  return orders.closeToSale({
    scope: salonScope,
    orderId: "order-1",
    sale: { tenantId: testStoreId, sale: buildSaleRecord(input, items) },
    lineIds: lines.map(({ id }) => id),
    now: at,
  });
}

test("a table eats, pays in two parts, and is free again", async () => {
  await orders.openOrder(newTestOrder());
  await orders.addLines(salonScope, "order-1", [beer, steak]);
  expect(await orders.requestBill(salonScope, "order-1", actor)).toMatchObject({
    status: "BILL_REQUESTED",
  });

  const beers = (await linesOf()).filter(({ productId }) => productId === "beer");
  const first = await charge(beers, "sale-1");
  expect(first.order.status).toBe("BILL_REQUESTED");
  expect(first.sale).toMatchObject({ orderId: "order-1", totalAmount: 16 });
  expect((await till.db.products.get("beer"))?.currentStock).toBe(8);

  const rest = await charge(unpaidLines(await linesOf()), "sale-2");
  expect(rest.order).toMatchObject({ status: "CLOSED", closedAt: now });
  expect((await linesOf()).map(({ saleId }) => saleId)).toEqual(["sale-1", "sale-2"]);
  expect((await till.db.products.get("steak"))?.currentStock).toBe(0); // a dish has none
  expect(await orders.getLiveOrders(salonScope)).toEqual([]);
});

test("a charge that doesn't fit the account stores nothing at all", async () => {
  await orders.openOrder(newTestOrder());
  const { lines } = await orders.addLines(salonScope, "order-1", [beer]);
  const cheaper = lines.map((line) => ({ ...line, unitPriceCents: 799 }));
  await expect(charge(cheaper, "sale-1")).rejects.toThrow(
    "El total de la venta no coincide con el consumo que cobra",
  );
  await charge(lines, "sale-1");
  await expect(charge(lines, "sale-2")).rejects.toThrow("No se cobra una cuenta cerrada");
  expect(await till.db.sales.count()).toBe(1);
});

test("guests pay for what they had, whatever the stock says", async () => {
  await orders.openOrder(newTestOrder());
  const { lines } = await orders.addLines(salonScope, "order-1", [{ ...beer, quantity: 12 }]);
  await charge(lines, "sale-1");
  expect((await till.db.products.get("beer"))?.currentStock).toBe(-2);
});

test("a dish taken off the menu is charged as it was ordered, without stock", async () => {
  await till.db.tenants.update(testStoreId, { negativeStockPolicy: "BLOCK" });
  await orders.openOrder(newTestOrder());
  const { lines } = await orders.addLines(salonScope, "order-1", [{ ...steak, isDish: true }]);
  await till.db.products.update("steak", { isMenuItem: false });
  expect((await charge(lines, "sale-1")).sale.items).toMatchObject([{ noStock: true }]);
});

test("a dish that was deleted since is paid under the name that it had, without stock", async () => {
  await orders.openOrder(newTestOrder());
  const named = { ...beer, productName: "Cerveza" };
  const { lines } = await orders.addLines(salonScope, "order-1", [named, { ...beer, id: "old" }]);
  await till.db.products.delete("beer");
  expect((await charge(lines, "sale-1")).sale).toMatchObject({
    totalAmount: 32,
    items: [
      { productName: "Cerveza", subtotal: 16, noStock: true },
      { productName: "Producto eliminado", noStock: true },
    ],
  });
});

test("the tables of a paid account part with its charge, unless somebody else eats there", async () => {
  const { db } = till;
  const joinGroupId = "joined";
  await db.diningTables.bulkPut([
    testTable({ joinGroupId }),
    testTable({ id: "table-5", number: 5, joinGroupId }),
  ]);
  const groups = async () => (await db.diningTables.toArray()).map((table) => table.joinGroupId);
  await db.openOrders.add(testOrder({ id: "order-2", tableId: "table-5" }));
  await orders.openOrder(newTestOrder());
  await charge((await orders.addLines(salonScope, "order-1", [beer])).lines, "sale-1");
  expect(await groups()).toEqual([joinGroupId, joinGroupId]);

  await db.openOrders.delete("order-2");
  await db.openOrders.update("order-1", { status: "OPEN" });
  const more = await orders.addLines(salonScope, "order-1", [steak]);
  await charge(unpaidLines(more.lines), "sale-2");
  expect(await groups()).toEqual([undefined, undefined]);
});

const cancel = (saleId: string) =>
  new SaleCorrectionService(till.db, till.sales, till.deviceSeries).cancelSale({
    ...{ saleId, reason: "Error del cajero", currentShift: null },
    currentUser: testUser({ role: "ADMIN" }),
  });

test("an account whose sale is voided the same day is owed again, but for what another sale paid", async () => {
  const { db } = till;
  const today = new Date().toISOString();
  await orders.openOrder(newTestOrder());
  await orders.addLines(salonScope, "order-1", [beer, steak]);
  await db.orderLines.update("steak-1", { kitchenStatus: "SERVED" });
  const { sale } = await charge(await linesOf(), "sale-1", today);
  await db.sales.add({ ...sale, id: "sale-2" });
  await db.orderLines.update("beer-1", { extraSaleIds: ["sale-2"] });

  await cancel("sale-1");
  const { order, lines } = await orders.getOrder(salonScope, "order-1");
  expect(order).toMatchObject({ status: "OPEN", reopenedAt: expect.any(String) });
  expect(order.closedAt).toBeUndefined();
  expect(lines).toMatchObject([
    { id: "beer-1", saleId: "sale-2", releasedSaleIds: ["sale-1"] },
    { id: "steak-1", kitchenStatus: "SERVED", releasedSaleIds: ["sale-1"] },
  ]);
  expect(unpaidLines(lines).map(({ id }) => id)).toEqual(["steak-1"]);
  expect((await charge(unpaidLines(lines), "sale-3", now)).order.status).toBe("CLOSED");

  await cancel("sale-3"); // the account was closed on another day
  expect((await db.openOrders.get("order-1"))?.status).toBe("CLOSED");
  expect(await db.orderLines.get("steak-1")).toMatchObject({ saleId: "sale-3" });
});

test.each([
  ["half past midnight", "2026-07-02T05:30:00.000Z", "OPEN"],
  ["the next afternoon", "2026-07-02T19:30:00.000Z", "CLOSED"],
])(
  "a table that paid in the evening, and whose sale is voided at %s",
  async (_time, at, status) => {
    vi.useFakeTimers({ now: Date.parse(at), toFake: ["Date"] });
    await orders.openOrder(newTestOrder());
    const { lines } = await orders.addLines(salonScope, "order-1", [beer]);
    await charge(lines, "sale-1", "2026-07-02T04:30:00.000Z"); // 23:30 in Lima
    await cancel("sale-1");
    expect((await till.db.openOrders.get("order-1"))?.status).toBe(status);
  },
);

test("counter orders are numbered anew every day in Lima, but for numbers that still wait", async () => {
  const open = async (id: string, time: string) => {
    const order = newTestOrder({ id, type: "COUNTER", tableId: undefined, now: time });
    return (await orders.openOrder(order)).orderNumber;
  };
  expect(await open("a", "2026-07-02T04:30:00.000Z")).toBe(1); // half past eleven at night
  expect(await open("b", "2026-07-02T04:59:00.000Z")).toBe(2);
  await orders.voidOrder(salonScope, "a", actor);
  expect(await open("c", "2026-07-02T05:01:00.000Z")).toBe(1);
  expect(await open("d", "2026-07-02T05:02:00.000Z")).toBe(3);
});

test("another quantity puts a line in place of the old one, which it names", async () => {
  await orders.openOrder(newTestOrder());
  await orders.addLines(salonScope, "order-1", [beer]);
  await orders.requestBill(salonScope, "order-1", actor);
  const more = { ...beer, id: "beer-2", quantity: 3, now };
  const { order, lines } = await orders.replaceLine(salonScope, "beer-1", more);
  expect(order.status).toBe("OPEN"); // the printed bill no longer holds
  expect(lines).toMatchObject([
    { id: "beer-1", voidedAt: now },
    { id: "beer-2", quantity: 3, replacesLineId: "beer-1" },
  ]);
});

test("what stood on a pre-bill is taken off by a supervisor alone, also at the table it went over to", async () => {
  await till.db.users.bulkAdd([
    testUser({ id: "waiter-1", name: "Lucía" }),
    testUser({ id: "boss", name: "Elena" }),
  ]);
  await orders.openOrder(newTestOrder());
  await orders.openOrder(newTestOrder({ id: "order-2", tableId: "table-5" }));
  await orders.addLines(salonScope, "order-1", [beer]);
  await orders.requestBill(salonScope, "order-1", actor);
  await orders.addLines(salonScope, "order-1", [steak]); // nobody asks for the bill any more

  const refused = "pide la clave de un supervisor";
  const join = (authorizedBy?: string) =>
    orders.mergeOrders(salonScope, "order-1", "order-2", { ...actor, authorizedBy });
  await expect(join()).rejects.toThrow(refused);
  await join("boss");
  await orders.voidLine(salonScope, "steak-1", { by: "waiter-1", at: now }); // it came later

  const details = { by: "waiter-1", at: now };
  const fewer = { ...beer, id: "beer-2", quantity: 1 };
  await expect(orders.voidLine(salonScope, "beer-1", details)).rejects.toThrow(refused);
  await expect(orders.replaceLine(salonScope, "beer-1", fewer)).rejects.toThrow(refused);
  await expect(orders.voidOrder(salonScope, "order-2", actor)).rejects.toThrow(refused);
  await orders.replaceLine(salonScope, "beer-1", { ...fewer, quantity: 3 });

  const agreed = { ...details, reason: "No la tomaron", authorizedBy: "boss" };
  expect(await orders.voidLine(salonScope, "beer-2", agreed)).toMatchObject({
    voidReason: "No la tomaron",
    ...{ voidedByName: "Lucía", voidAuthorizedBy: "boss", voidAuthorizedByName: "Elena" },
  });
  expect(await orders.voidOrder(salonScope, "order-2", actor)).toMatchObject({ status: "VOID" });
  expect(await till.db.openOrders.get("order-1")).toMatchObject({
    ...{ waiterName: "Lucía", mergedByName: "Lucía" }, // also when she has left
  });
});

test("what is sold out can be lowered, but not ordered", async () => {
  await orders.openOrder(newTestOrder());
  await orders.addLines(salonScope, "order-1", [beer]);
  const soldOut = { ...salonScope, id: "x", productId: "beer", soldOut: true, changedBy: "cook" };
  await till.db.soldOutItems.add({ ...soldOut, updatedAt: now });
  const gone = "Cerveza está agotado. Se vuelve a vender desde la Carta o la pantalla de cocina";
  const another = { ...beer, id: "beer-2" };
  await expect(orders.addLines(salonScope, "order-1", [steak, another])).rejects.toThrow(gone);
  expect(await linesOf()).toHaveLength(1);
  await expect(
    orders.replaceLine(salonScope, "beer-1", { ...another, quantity: 3 }),
  ).rejects.toThrow(gone);
  await orders.replaceLine(salonScope, "beer-1", { ...another, quantity: 1 });
});

test("a combo isn't ordered while one of its dishes is sold out", async () => {
  await orders.openOrder(newTestOrder());
  const soldOut = { ...salonScope, id: "x", productId: "beer", soldOut: true, changedBy: "cook" };
  await till.db.soldOutItems.add({ ...soldOut, updatedAt: now });
  const comboParts = ["steak", "beer"].map((id) => ({ productId: id, name: id, quantity: 1 }));
  const lunch = newTestLine({ productId: "lunch", comboParts });
  await expect(orders.addLines(salonScope, "order-1", [lunch])).rejects.toThrow(
    "Cerveza está agotado",
  );
  await till.db.soldOutItems.update("x", { soldOut: false });
  await orders.addLines(salonScope, "order-1", [lunch]);
});

test("when the last unpaid dish of a partly paid table is voided, the table is free", async () => {
  const { db } = till;
  await db.openOrders.add(testOrder());
  await db.orderLines.bulkAdd([
    testOrderLine({ id: "paid", saleId: "sale-1" }),
    testOrderLine({ id: "left" }),
  ]);
  await orders.voidLine(salonScope, "left", { by: "waiter-1", at: now });
  expect((await db.openOrders.get("order-1"))?.status).toBe("CLOSED");

  await db.openOrders.put(testOrder()); // as devices with an older version left it
  expect(await orders.voidOrder(salonScope, "order-1", actor)).toMatchObject({ status: "CLOSED" });
});

test("an account goes over to another one with everything unpaid", async () => {
  const { db } = till;
  await db.openOrders.bulkAdd([
    testOrder({ status: "BILL_REQUESTED" }),
    testOrder({ id: "order-2", tableId: "table-5", guests: 3 }),
  ]);
  await db.orderLines.bulkAdd([
    testOrderLine({ id: "paid", orderId: "order-2", saleId: "sale-1" }),
    testOrderLine({ id: "sent", orderId: "order-2", kitchenStatus: "SENT" }),
  ]);
  const merged = await orders.mergeOrders(salonScope, "order-2", "order-1", {
    ...actor,
    authorizedBy: "boss",
  });
  expect(merged).toMatchObject({
    target: { status: "OPEN", guests: 5 },
    source: { status: "CLOSED", mergedInto: "order-1", mergedBy: actor.actorId },
    movedLineIds: ["sent"],
  });
  expect((await linesOf()).map(({ id }) => id)).toEqual(["sent"]);
  const [event] = await orders.getOrderEvents(salonScope, "order-1");
  expect(event).toMatchObject({
    kind: "MERGE",
    payload: { fromOrderId: "order-2", authorizedBy: "boss" },
  });
});

test("an account that two tills charged is reported until one of the sales is cancelled", async () => {
  const { db } = till;
  await orders.openOrder(newTestOrder());
  const { lines } = await orders.addLines(salonScope, "order-1", [beer]);
  const { sale } = await charge(lines, "sale-1");
  await db.sales.add({ ...sale, id: "sale-2" });
  await db.orderLines.update("beer-1", { extraSaleIds: ["sale-2"] });
  const [double] = await orders.getDoubleCharges(salonScope);
  expect(double?.sales.map(({ id }) => id)).toEqual(["sale-1", "sale-2"]);
  await db.sales.update("sale-2", { status: "CANCELLED" });
  expect(await orders.getDoubleCharges(salonScope)).toEqual([]);
});

test("refuses another store's accounts and tables that are gone", async () => {
  await orders.openOrder(newTestOrder());
  const elsewhere = { ...salonScope, storeId: "branch" };
  await expect(orders.getOrder(elsewhere, "order-1")).rejects.toThrow(
    "La cuenta no existe en esta tienda",
  );
  await till.db.diningTables.update("table-5", { active: false });
  await expect(orders.moveToTable(salonScope, "order-1", "table-5", actor)).rejects.toThrow(
    "La mesa no existe en esta tienda",
  );
});

test("a table that somebody opened meanwhile is not opened again, nor one that is joined with it", async () => {
  const open = (id: string, tableId: string) =>
    orders.openFreeTable({ ...newTestOrder({ id }), tableId });
  await till.db.diningTables.bulkPut([
    testTable({ joinGroupId: "joined" }),
    testTable({ id: "table-5", number: 5, joinGroupId: "joined" }),
    testTable({ id: "table-6", number: 6 }),
  ]);
  expect(await open("first", "table-4")).toMatchObject({ type: "DINE_IN", status: "OPEN" });
  expect(await open("second", "table-4")).toBeNull();
  expect(await open("third", "table-5")).toBeNull();
  expect(await open("fourth", "table-6")).toMatchObject({ tableId: "table-6" });
  expect(await till.db.openOrders.count()).toBe(2);
});
