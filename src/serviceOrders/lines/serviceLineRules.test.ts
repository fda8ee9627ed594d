import { expect, test } from "vitest";
import {
  newServiceTestLine,
  testServiceLine,
  testServiceOrder,
} from "../../../testing/serviceRecords";
import { doubleChargeWarnings } from "../charge/doubleChargeRules";
import { buildServiceOrderEvent } from "../orders/serviceOrderRecords";
import {
  planServiceLineDiscounts,
  reconcileServiceLines,
  replaceServiceLine,
  sortServiceLines,
} from "./serviceLineChangeRules";
import {
  approveStartedWork,
  hasApprovedAmount,
  isVoidedBill,
  lineGrossCents,
  newServiceLine,
  newServiceLines,
  type ServiceLineInput,
  serviceOrderTotals,
} from "./serviceLineRules";

const order = testServiceOrder();

test.each<[Partial<ServiceLineInput>, string]>([
  [{ description: " " }, "Falta el id o la descripcion de la linea"],
  [{ quantity: -1 }, "Cantidad invalida: -1"],
  [{ unitPriceCents: 1.5 }, "Monto invalido: 1.5"],
  [{ kind: "PART" }, "El repuesto o producto debe ser del inventario"],
  [{ kind: "OUTSIDE_PART", productId: "p" }, "no es del inventario"],
  [{ kind: "CUSTOMER_PART" }, "El repuesto del cliente no lleva precio"],
  [{ discountCents: 5001 }, "El descuento supera el precio de la linea"],
  [{ discountCents: 5000 }, "El descuento no puede dejar una linea en S/ 0.00"],
])("refuses %o", (fields, message) => {
  expect(() => newServiceLine(order, newServiceTestLine(fields))).toThrow(message);
});

test("a lower price keeps the customer's yes, a higher one asks for the rest", () => {
  const approved = testServiceLine({ status: "APROBADA" });
  const priced = (id: string, unitPriceCents: number) => newServiceTestLine({ id, unitPriceCents });
  const cheaper = replaceServiceLine(order, approved, priced("b", 4000));
  expect(cheaper.line).toMatchObject({ status: "APROBADA", replacesLineId: "work" });
  const dearer = replaceServiceLine(order, approved, priced("b", 6000)).line;
  expect(dearer).toMatchObject({ status: "PRESUPUESTADA", approvedFloorCents: 5000 });
  expect(replaceServiceLine(order, dearer, priced("c", 4500)).line.approvedFloorCents).toBe(4500);
});

test("once the work has begun, the whole budget is approved, also when the order is set back", () => {
  const lines = [testServiceLine(), testServiceLine({ id: "gone", status: "ANULADA" })];
  const setTo = (to: string) => buildServiceOrderEvent(order, "STATUS", actor, { to });
  const actor = { actorId: "user-1", now: "2026-07-02T16:00:00.000Z" };
  const approved = (...events: readonly ReturnType<typeof setTo>[]) =>
    approveStartedWork(order, lines, events).map(hasApprovedAmount);
  expect(approved(setTo("EN_DIAGNOSTICO"))).toEqual([false, false]);
  expect(approved(setTo("EN_REPARACION"), setTo("RECIBIDO"))).toEqual([true, false]);
});

test("a bill is voided when nothing came in the place of what was taken off it", () => {
  const gone = testServiceLine({ status: "ANULADA" });
  const free = testServiceLine({ id: "b", unitPriceCents: 0 });
  expect(isVoidedBill([gone])).toBe(true);
  expect(isVoidedBill([gone, free])).toBe(true);
  expect(isVoidedBill([gone, testServiceLine({ id: "c" })])).toBe(false);
  expect(isVoidedBill([free])).toBe(false);
});

test("a discount puts another line in the same place, and none on what was paid", () => {
  const lines = [testServiceLine(), testServiceLine({ id: "paid", saleId: "sale-1" })];
  const actor = { actorId: "user-2", deviceId: "till-2", now: "2026-07-02T16:00:00.000Z" };
  const plan = (id: string, cents: number) =>
    planServiceLineDiscounts(order, lines, new Map([[id, cents]]), actor, () => "new");
  expect(plan("work", 0)).toEqual([]);
  expect(plan("work", 500)).toMatchObject([
    { voided: { voidReason: "Descuento" }, line: { id: "new", discountCents: 500 } },
  ]);
  expect(plan("work", 500)[0]?.line.createdAt).toBe(lines[0]?.createdAt);
  expect(() => plan("paid", 500)).toThrow('"Cambio de pantalla" ya no admite descuento');
});

test("of two corrections made out of touch one counts, and a paid line always", () => {
  const old = testServiceLine({ status: "ANULADA", voidedAt: "x" });
  const change = (id: string, updatedAt: string, fields = {}) =>
    testServiceLine({ id, replacesLineId: "work", updatedAt, ...fields });
  const voidOf = (lines: readonly ReturnType<typeof testServiceLine>[]) =>
    reconcileServiceLines(lines).map(({ id, status }) => [id, status]);
  expect(voidOf([old, change("a", "1"), change("b", "2")])).toEqual([
    ["work", "ANULADA"],
    ["a", "ANULADA"],
    ["b", "PRESUPUESTADA"],
  ]);
  const paid = change("a", "1", { saleId: "sale-1" });
  expect(voidOf([old, paid, change("b", "2")])[2]).toEqual(["b", "ANULADA"]);
  // Who voids the one that counts doesn't get the other one back.
  const voided = change("b", "3", { status: "ANULADA" });
  expect(voidOf([old, change("a", "1"), voided])[1]).toEqual(["a", "ANULADA"]);
  // Nor does a correction bring back what was voided meanwhile, unless it was paid.
  const takenOff = { ...old, takenOff: true } as const;
  expect(voidOf([takenOff, change("a", "1")])[1]).toEqual(["a", "ANULADA"]);
  expect(voidOf([takenOff, paid])[1]).toEqual(["a", "PRESUPUESTADA"]);
});

test("a part that one device paid while another one corrected it is bought", () => {
  const part = { kind: "OUTSIDE_PART" } as const;
  const bought = { paidWith: "CASH_DRAWER", amountCents: 8000 } as const;
  const old = testServiceLine({ ...part, status: "ANULADA", partPurchase: bought });
  const pending = { partPurchase: { paidWith: "PENDING" } } as const;
  const line = testServiceLine({ ...part, ...pending, id: "a", replacesLineId: old.id });
  expect(reconcileServiceLines([old, line])[1]).toMatchObject({ partPurchase: bought });
});

test("lines keep their place through corrections, even in a circle", () => {
  const line = (id: string, createdAt: string, replacesLineId?: string) =>
    testServiceLine({ id, createdAt, ...(replacesLineId && { replacesLineId }) });
  const sorted = sortServiceLines([line("c", "2"), line("b", "1", "a"), line("a", "1", "b")]);
  expect(sorted.map(({ id }) => id)).toEqual(["b", "a", "c"]);
});

test("totals leave out what was voided or brought along", () => {
  const lines = [
    testServiceLine({ saleId: "sale-1" }),
    testServiceLine({ id: "a", kind: "OUTSIDE_PART", unitPriceCents: 9000, unitCostCents: 6000 }),
    testServiceLine({ id: "b", kind: "CUSTOMER_PART", unitPriceCents: 0 }),
    testServiceLine({ id: "c", status: "ANULADA" }),
  ];
  expect(serviceOrderTotals(lines)).toMatchObject({
    total: 14000,
    billed: 5000,
    pending: 9000,
    outsideProfit: 3000,
  });
  expect(lineGrossCents({ unitPriceCents: 333, quantity: 1.5 })).toBe(500);
});

test("the order says what was charged twice", () => {
  const line = testServiceLine({ saleId: "s1", extraSaleIds: ["s2"] });
  const charge = {
    ...line,
    id: "e",
    kind: "CHARGE",
    actorId: "u",
    payload: { saleId: "s1", receipt: "N001-000001" },
    at: "x",
  } as const;
  expect(doubleChargeWarnings(order, [line], [charge])).toEqual([
    '"Cambio de pantalla" se cobró dos veces (N001-000001 y sin número). Anula la venta que sobra.',
  ]);
  const cancelled = testServiceOrder({ status: "CANCELADO" });
  const once = testServiceLine({ saleId: "s1" });
  expect(doubleChargeWarnings(cancelled, [once], [charge])[0]).toContain("se cobró en otro");
});

test("lines that are added at once keep their order", () => {
  const inputs = ["z", "a", "m"].map((id) => newServiceTestLine({ id }));
  const lines = newServiceLines(testServiceOrder(), inputs);
  expect(sortServiceLines(lines.toReversed()).map(({ id }) => id)).toEqual(["z", "a", "m"]);
});
