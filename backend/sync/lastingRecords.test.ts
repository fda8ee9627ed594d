/*
 * Pushes records that contradict what the server holds and checks what each answer says still
 * stands. A push may be taken in with `error: null` while some fields keep their stored values, or
 * be refused with a reason such as PHOTO, ROW_ERROR or WAITER_SCOPE. Starting records come from
 * earlier pushes or straight from `addRecord`. The order within a test matters, because a record
 * that accounts for a change, such as a cancellation, has to arrive before the change does. Where
 * the answer depends on who is asking, a second device is opened as a waiter's phone or a
 * manager's till.
 */
import { beforeEach, expect, test } from "vitest";
import { authorizedByCode } from "#access/approvals/approvalRules";
import { describeBackend } from "../../testing/backend/describeBackend";
import { measured } from "../../testing/measured";
import { lostVersion, openTill, type PushedRow, type TestTill, testDish } from "./pushingTill";

const voidedAt = "2026-07-01T15:00:00.000Z";
/**
 * strongSalt("b") is "600000$" followed by 32 times "b". The weak salt in the password test has
 * the 32 letters without that prefix.
 */
const strongSalt = (digit: string) => `600000$${digit.repeat(32)}`;

describeBackend("What a till can't take back", (backend) => {
  let store: string;
  let till: TestTill;

  beforeEach(async () => {
    [store = ""] = await backend().addBusiness();
    till = await openTill(backend(), store);
  });

  const row = (entity: string, id: string, fields: object = {}): PushedRow => ({
    entity,
    id,
    data: { id, ...fields },
  });

  test.for([
    "sales",
    "saleItems",
    "cashShifts",
    "cashMovements",
    "customers",
    "customerPayments",
    "paymentMethodChanges",
    "approvalRequests",
    "purchaseReceipts",
    "purchaseOrders",
    "suppliers",
    "stockAdjustments",
    "physicalInventorySessions",
    "productionRuns",
    "packMoves",
    "storeTransfers",
    "diningTables",
    "openOrders",
    "orderLines",
    "orderEvents",
    "kitchenTickets",
    "serviceOrders",
    "serviceOrderLines",
    "serviceOrderEvents",
  ])("%s are never deleted", async (entity) => {
    // A request is given a status and a sale item the sale it belongs to; the other entities go in
    // with nothing but an id.
    const fields = {
      ...(entity === "approvalRequests" && { status: "PENDING" }),
      ...(entity === "saleItems" && { saleId: "v" }),
    };
    // Comes first so that the sale item pushed next refers to a sale that exists.
    await till.push(row("sales", "v"));
    const { data } = await till.push(row(entity, "x", fields));
    const deletion: PushedRow = { entity, id: "x", deleted: true };
    // The refused deletion has to answer with the record just as the first push returned it, so
    // the till can put it back.
    expect(await till.push(deletion)).toMatchObject({ data, deleted_at: null, rejected: true });
    // Nothing is left to do about one that never arrived.
    expect(await till.push({ ...deletion, id: "y" })).toMatchObject({
      ...{ data: null, deleted_at: expect.any(String), rejected: false, error: null },
    });
    // The deletion of "y" was accepted before "y" existed. It must not block the real record when
    // that arrives later.
    expect(await till.push(row(entity, "y", fields))).toMatchObject({
      ...{ data: { id: "y" }, error: null },
    });
  });

  test("nobody rewrites a sale by saying that the server had lost it", async () => {
    await till.push(row("sales", "sale", { totalAmount: 50, status: "COMPLETED" }));
    // `lostVersion` is spread after the row, so its fields win over those of the row. The claim
    // brings no error: the answer simply carries the stored 50, not the 0.1.
    const answer = await till.push({
      ...row("sales", "sale", { totalAmount: 0.1, status: "COMPLETED" }),
      ...(await lostVersion(backend(), store)),
    });
    expect(answer).toMatchObject({ data: { totalAmount: 50 }, error: null });
  });

  test("nor a waiter's phone a table, which its till brings back all the same", async () => {
    const phone = await openTill(backend(), store, { deviceClass: "WAITER" });
    await till.push(row("diningTables", "mesa", { seats: 4 }));
    const enlarged = {
      ...row("diningTables", "mesa", { seats: 8 }),
      ...(await lostVersion(backend(), store)),
    };
    // The phone has to push first. Once the till had stored 8 seats, the phone's answer would show
    // 8 too and prove nothing.
    expect(await phone.push(enlarged)).toMatchObject({ data: { seats: 4 }, error: null });
    expect(await till.push(enlarged)).toMatchObject({ data: { seats: 8 }, error: null });
  });

  test("what was received stays as it was counted", async () => {
    const send = (id: string, status: string, quantityReceived: number) =>
      till.push(
        row("storeTransfers", id, { status, items: [{ quantityReceived }], sentAt: voidedAt }),
      );
    await send("t", "EN_TRANSITO", 14);
    // While the transfer is still on its way the count may change, here from 14 to 12. This push
    // also moves it to DISCREPANCIA, and from then on the count is fixed.
    expect(await send("t", "DISCREPANCIA", 12)).toMatchObject({
      data: { status: "DISCREPANCIA", items: [{ quantityReceived: 12 }] },
    });
    // The late count of 1 isn't refused with an error here; the answer just shows the 12 that was
    // stored.
    expect(await send("t", "DISCREPANCIA", 1)).toMatchObject({
      data: { items: [{ quantityReceived: 12 }] },
    });

    const goods = (quantitySent: number, quantityReceived: number) => ({
      items: [{ productId: "pan", quantitySent, quantityReceived }],
    });
    await till.push(row("storeTransfers", "u", { status: "EN_TRANSITO", ...goods(14, 14) }));
    // Lowering both figures to 10 would make the transfer look complete, though 14 were sent. The
    // quantity sent can't shrink, so the push is refused.
    const less = await till.push(
      row("storeTransfers", "u", { status: "RECIBIDO", ...goods(10, 10) }),
    );
    expect(less).toMatchObject({ data: null, error: expect.stringContaining("traslado") });
    // The same 10 received are accepted when the 14 sent are left as they were, because the 4
    // missing ones then stay visible.
    const counted = { status: "DISCREPANCIA", ...goods(14, 10) };
    expect(await till.push(row("storeTransfers", "u", counted))).toMatchObject({ data: counted });
  });

  test("a void goes only when another one counts", async () => {
    const second = "2026-07-01T15:00:01.000Z";
    // This cancellation has the same `cancelledAt` as the sale, while "b" is one second later. The
    // matching time is what makes "a" the one that counts.
    await till.push(row("saleCancellations", "a", { saleId: "v", cancelledAt: voidedAt }));
    await till.push(row("sales", "v", { status: "CANCELLED", cancelledAt: voidedAt }));
    await till.push(row("saleCancellations", "b", { saleId: "v", cancelledAt: second }));
    const remove = (id: string) => till.push({ entity: "saleCancellations", id, deleted: true });
    // "b" is still stored at this moment, so having another cancellation for the sale isn't enough
    // to let "a" go.
    expect(await remove("a")).toMatchObject({ rejected: true, deleted_at: null });
    expect(await remove("b")).toMatchObject({ rejected: false, deleted_at: expect.any(String) });
  });

  test("the parts of a repair stay used, unless it was closed otherwise", async () => {
    const second = "2026-07-01T15:00:01.000Z";
    const closed = { status: "ENTREGADO", closedAt: voidedAt, deliveredAt: voidedAt };
    await till.push(row("serviceOrders", "r", closed));
    // The same rule as for voids: "a" was created at the very time the order was closed and has to
    // stay, while "b", a second later, may be deleted.
    await till.push(row("stockAdjustments", "a", { serviceOrderId: "r", createdAt: voidedAt }));
    await till.push(row("stockAdjustments", "b", { serviceOrderId: "r", createdAt: second }));
    const remove = (id: string) => till.push({ entity: "stockAdjustments", id, deleted: true });
    expect(await remove("a")).toMatchObject({ rejected: true, deleted_at: null });
    expect(await remove("b")).toMatchObject({ rejected: false, deleted_at: expect.any(String) });
  });

  test("no number is given out twice, whatever became of its sale", async () => {
    // The condition is true for "x" and filters nothing out; it only gives the argument a place in
    // the query.
    const series = () =>
      till.run<{ code: string; last_boleta: number }>(
        "(select * from ensure_device_series() where $1 <> '')",
        "x",
      );
    const [{ code = "" } = {}] = await series();
    // The series is "B" followed by the code this device was given, so these numbers belong to the
    // till's own count.
    const numbered = (id: string, correlative: number) =>
      row("sales", id, { series: `B${code}`, correlative, totalAmount: 90, status: "COMPLETED" });
    await till.push(numbered("v7", 7));
    // Sales are never deleted, so v7 remains and can still be voided below.
    await till.push({ entity: "sales", id: "v7", deleted: true });
    const edited = { correlative: 1, totalAmount: 0.1, status: "CANCELLED", cancelledAt: voidedAt };
    const cancellation = { saleId: "v7", cancelledAt: voidedAt, refundAmount: 90 };
    // Has to arrive before the sale is pushed as CANCELLED, since a void waits until the record of
    // who made it is known.
    await till.push(row("saleCancellations", "a", cancellation));
    // Of the edited fields only the void gets through. Series, number and total stay as first
    // stored, so number 1 of B001 is not taken and 7 is not freed.
    expect(await till.push(row("sales", "v7", { series: "B001", ...edited }))).toMatchObject({
      data: { series: `B${code}`, correlative: 7, totalAmount: 90, status: "CANCELLED" },
    });
    expect(await series()).toMatchObject([{ last_boleta: 7 }]);

    await till.push(numbered("v9", 9));
    // Puts null in the place of v9 in the database itself, without a till. The last number must
    // still be 9 afterwards, or the next sale could be given it again.
    await backend().database.query("select private.put_record($1, 'sales', 'v9', null)", [store]);
    expect(await series()).toMatchObject([{ last_boleta: 9 }]);
  });

  // What is stored, what a till makes of it, and what stands then.
  test.for<[string, string, object, object, object]>([
    [
      "an approved request",
      "approvalRequests",
      { status: "APPROVED", payload: { amount: 10 }, summary: "S/ 10", decidedByName: "Elena" },
      { status: "APPLIED", payload: { amount: 900 }, summary: "S/ 900", appliedAt: voidedAt },
      { status: "APPLIED", payload: { amount: 10 }, summary: "S/ 10", appliedAt: voidedAt },
    ],
    [
      "a closed shift, but for its totals",
      "cashShifts",
      { status: "CLOSED", actualCash: 80, difference: -20, expectedCash: 100, cashSales: 100 },
      { status: "CLOSED", actualCash: 100, difference: 0, expectedCash: 110, cashSales: 110 },
      { status: "CLOSED", actualCash: 80, difference: -20, expectedCash: 110, cashSales: 110 },
    ],
    [
      "an open shift isn't one of them",
      "cashShifts",
      { status: "OPEN", expectedCash: 100 },
      { status: "CLOSED", expectedCash: 100, actualCash: 90, difference: -10 },
      { status: "CLOSED", expectedCash: 100, actualCash: 90, difference: -10 },
    ],
    [
      "what an open drawer began with",
      "cashShifts",
      { status: "OPEN", initialCash: 200, openingDifference: -5 },
      { status: "OPEN", initialCash: 100, openingDifference: 0, notes: "x" },
      { status: "OPEN", initialCash: 200, openingDifference: -5, notes: "x" },
    ],
    [
      "a sale, but for its corrections and its document",
      "sales",
      { status: "COMPLETED", totalAmount: 90, documentType: "BOLETA", cashierName: "Rosa" },
      { totalAmount: 9, documentType: "NOTA_VENTA", cashierName: "Nadie", sunatStatus: "ENVIADO" },
      {
        ...{ status: "COMPLETED", totalAmount: 90, documentType: "BOLETA", cashierName: "Rosa" },
        sunatStatus: "ENVIADO",
      },
    ],
    [
      "a deposit",
      "cashMovements",
      { type: "IN", amount: 50, notes: "Sencillo" },
      { type: "IN", amount: 5 },
      { type: "IN", amount: 50, notes: "Sencillo" },
    ],
    [
      "a dish's price and number, while the kitchen goes on with it",
      "orderLines",
      { productId: "ceviche", quantity: 2, unitPriceCents: 1600, kitchenStatus: "SENT" },
      { productId: "agua", quantity: 1, unitPriceCents: 100, kitchenStatus: "READY" },
      { productId: "ceviche", quantity: 2, unitPriceCents: 1600, kitchenStatus: "READY" },
    ],
    [
      "what a repair costs, but not who paid for a part",
      "serviceOrderLines",
      { description: "Pantalla", quantity: 1, unitPriceCents: 14500, status: "PRESUPUESTADA" },
      {
        description: "Mica",
        quantity: 1,
        unitPriceCents: 100,
        discountCents: 99,
        partPurchase: {},
      },
      { description: "Pantalla", quantity: 1, unitPriceCents: 14500, partPurchase: {} },
    ],
    [
      "what happened to an account",
      "orderEvents",
      { kind: "BILL_PRINTED", at: voidedAt },
      { kind: "SEATING_CHANGE" },
      { kind: "BILL_PRINTED", at: voidedAt },
    ],
  ])("%s", async ([_case, entity, stored, sent, expected]) => {
    const whole = till.wholeOf(row(entity, "x", stored));
    // Stored directly, so that the push below is the only one under test and the starting state
    // needs no history of its own.
    await backend().addRecord(store, entity, { id: "x", ...whole });
    // Each push is merged without an error, and only the fields named in `expected` are compared.
    // The closed shift shows that kept fields aren't worked out again: its expected cash rises
    // from 100 to 110, yet its difference stays at -20, although 80 less 110 would be -30.
    expect(await till.push(row(entity, "x", sent))).toMatchObject({
      data: { id: "x", ...expected },
      error: null,
    });
  });

  test("a sale is void once it is known who voided it", async () => {
    const sale = { shiftId: "turno", totalAmount: 45 };
    const voided = { ...sale, status: "CANCELLED", cancelledAt: voidedAt };
    const voidSale = (fields: object = voided) => till.push(row("sales", "v", fields));
    // What a push gets that has to wait: no data, and an error asking for the record that is still
    // to come.
    const waits = {
      ...{ data: null, rejected: true, reason: "PHOTO" },
      error: expect.stringContaining("quién la anuló"),
    };
    await till.push(row("sales", "v", { ...sale, status: "COMPLETED" }));
    const record = { saleId: "v", shiftId: "turno", refundAmount: 45, cancelledAt: voidedAt };
    // Each of these records differs from the right one in a single field: the time, the shift or
    // the amount. None of them accounts for the void, not even all three together.
    for (const [id, wrong] of Object.entries({
      "otra hora": { cancelledAt: "2026-07-01T15:00:01.000Z" }, // could be deleted afterwards
      "otro turno": { shiftId: "x" },
      "otro monto": { refundAmount: 0.1 },
    })) {
      await till.push(row("saleCancellations", id, { ...record, ...wrong }));
    }
    expect(await voidSale()).toMatchObject(waits);
    // Leaving out the time doesn't get round the comparison with the cancellations; the void waits
    // just the same.
    expect(await voidSale({ ...voided, cancelledAt: null })).toMatchObject(waits);
    await till.push(row("saleCancellations", "v", record));
    // This is the push that had to wait before. Only the matching cancellation has been added
    // since.
    expect(await voidSale()).toMatchObject({ data: { status: "CANCELLED" }, error: null });
  });

  test("a sale that arrives void waits for who voided it, too; no other one is paid back", async () => {
    const paidBack = { totalAmount: 45, cancelledAt: voidedAt, refundShiftId: "turno" };
    const push = (id: string, fields: object) =>
      till.push(row("sales", id, { ...paidBack, ...fields }));
    const voided = { status: "CANCELLED" };
    // Nothing is stored under "v" yet, so a sale that is void from its first push is held to the
    // same rule as one voided later.
    expect(await push("v", voided)).toMatchObject({
      ...{ data: null, reason: "PHOTO", error: expect.stringContaining("quién la anuló") },
    });
    const record = { saleId: "v", refundAmount: 45, cancelledAt: voidedAt };
    await till.push(row("saleCancellations", "v", record));
    expect(await push("v", voided)).toMatchObject({ data: { ...paidBack, ...voided } });

    // The first push creates "w" and the second one updates it. Both times the refund shift and
    // the time of the void are dropped, because the sale is COMPLETED.
    for (const _attempt of ["new", "again"]) {
      const { data, error } = await push("w", { status: "COMPLETED" });
      expect([error, data?.refundShiftId, data?.cancelledAt]).toEqual([null, undefined, undefined]);
    }
  });

  // Three empanadas for S/ 13.50, or for 3.60 dollars.
  test.for<[string, { readonly paid: number; readonly [field: string]: unknown }, object]>([
    ["its change", { paid: 20, changePEN: 6.5 }, { changePEN: 6.5 }],
    ["more change than that", { paid: 20, changePEN: 20 }, { changePEN: 6.5 }],
    ["change of nothing", { paid: 13.5, changePEN: 13.5 }, { changePEN: 0 }],
    [
      "dollars",
      { paid: 5, currency: "USD", exchangeRate: 3.75, changePEN: 5.25, changeUSD: 1.4 },
      {},
    ],
    ["change of less than it costs", { paid: 1, changePEN: 1 }, { changePEN: 0 }],
  ])("the drawer holds what a sale left there: %s", async ([, { paid, ...fields }, expected]) => {
    // Change is what was paid beyond the price, and not below zero: 20 less 13.50 leaves 6.50,
    // while 1 paid for 13.50 leaves 0. In dollars, 5 at 3.75 are 18.75 soles, which leaves 5.25
    // soles, or 1.40 dollars.
    const payments = [{ id: "p", method: "CASH", amount: paid }];
    const sale = { totalAmount: 13.5, status: "COMPLETED", payments, ...fields };
    const answer = await till.push(row("sales", "v", sale));
    // The dollar case expects no correction, so both of its change fields have to come back as
    // they were sent.
    expect(answer).toMatchObject({ data: { ...sale, ...expected }, error: null });
  });

  test("a void in another one's name needs his request or his code", async () => {
    const named = { cashierName: "Rosa", authorizedByUserId: "elena", authorizedByName: "Elena" };
    // The id serves as the sale's id as well, so each call voids another sale. `undefined` means
    // that the answer doesn't carry the name given as the authorizer.
    const authorizer = async (id: string, fields: object = {}, by = till) =>
      (await by.push(row("saleCancellations", id, { ...named, saleId: id, ...fields }))).data
        ?.authorizedByName;
    // The request names one sale in its payload, so it vouches for "pedida" and not for "otra". It
    // still counts although it is already APPLIED.
    await backend().addRecord(store, "approvalRequests", {
      ...{ id: "s", action: "CANCEL_SALE", status: "APPLIED", decidedByName: "Elena" },
      payload: { saleId: "pedida" },
    });
    expect(await authorizer("pedida")).toBe("Elena");
    expect(await authorizer("otra")).toBeUndefined();
    const byCode = authorizedByCode("Elena");
    // No request exists for this sale; the text that `authorizedByCode` makes is accepted in its
    // place and kept unchanged.
    expect(await authorizer("con código", { authorizedByName: byCode })).toBe(byCode);
    const boss = await openTill(backend(), store, { manager: { role: "ADMIN" } });
    // A manager's till needs neither a request nor a code to give that name.
    expect(await authorizer("suya", {}, boss)).toBe("Elena");
  });

  test("a corrected payment gives nothing back, and its record tells the whole amount", async () => {
    const sale = { shiftId: "turno", totalAmount: 60, paymentMethod: "CASH", changePEN: 0 };
    const change = { saleId: "v", shiftId: "turno", newMethod: "YAPE", amount: 60 };
    // The sale as it was, but paid by YAPE. The stored sale remains CASH until one of these pushes
    // is accepted.
    const correct = (fields: object = {}) =>
      till.push(row("sales", "v", { ...sale, paymentMethod: "YAPE", ...fields }));
    const waits = { data: null, reason: "PHOTO", error: expect.stringContaining("lo corrigió") };
    await till.push(row("sales", "v", sale));
    // A record of 0 doesn't account for a sale of 60, so the correction goes on waiting.
    await till.push(row("paymentMethodChanges", "nada", { ...change, amount: 0 }));
    expect(await correct()).toMatchObject(waits);
    await till.push(row("paymentMethodChanges", "todo", change));
    // The record now tells the whole amount, but change of 60 would give all the money back. That
    // is refused apart from the record, and the same correction without the change passes next.
    expect(await correct({ changePEN: 60 })).toMatchObject(waits);
    expect(await correct()).toMatchObject({ data: { paymentMethod: "YAPE" }, error: null });
  });

  test("dollars become soles only with a record of who corrected that", async () => {
    const sale = { shiftId: "turno", totalAmount: 60, paymentMethod: "CASH", exchangeRate: 4 };
    // Only the currency differs from the stored sale. Read as soles, the 60 would stand for a
    // quarter of the money at a rate of 4.
    const inSoles = row("sales", "v", { ...sale, currency: "PEN" });
    await till.push(row("sales", "v", { ...sale, currency: "USD" }));
    expect(await till.push(inSoles)).toMatchObject({ data: null, reason: "PHOTO" });
    // The method was CASH before and stays CASH, so the record is needed for the currency alone.
    const change = { saleId: "v", shiftId: "turno", newMethod: "CASH", amount: 60 };
    await till.push(row("paymentMethodChanges", "c", change));
    expect(await till.push(inSoles)).toMatchObject({ data: { currency: "PEN" }, error: null });
  });

  test("a waiter's phone brings what it took in as a till, and reaches into no other drawer", async () => {
    const phone = await openTill(backend(), store);
    // The phone is opened like any till and handed to a waiter afterwards, unlike the phones below
    // that are opened with `deviceClass`.
    await backend().giveToWaiter(phone.deviceId);
    const sale = { shiftId: "caja", status: "COMPLETED", paymentMethod: "CASH" };
    const taken = { shiftId: "caja", type: "OUT", amount: 40, authorizedBy: "Elena (por código)" };
    // `terminalId` ties the shift to the till. The phone's pushes below are judged by whose drawer
    // they touch.
    await till.push(row("cashShifts", "caja", { terminalId: till.deviceId, expectedCash: 162 }));
    await till.push(row("sales", "v", sale));
    // Several ways into the till's drawer: lowering its expected cash, claiming the shift with the
    // phone's own id, closing a made-up shift in the till's name, or moving a stored sale into the
    // phone's shift. Adding new sales, items or cash movements there is refused as well.
    for (const theft of [
      row("cashShifts", "caja", { terminalId: till.deviceId, expectedCash: 60 }),
      row("cashShifts", "caja", { terminalId: phone.deviceId, expectedCash: 60 }),
      row("cashShifts", "falso", { terminalId: till.deviceId, status: "CLOSED", actualCash: 0 }),
      row("sales", "v", { ...sale, paymentMethod: "YAPE" }),
      row("sales", "v", { ...sale, shiftId: "telefono", paymentMethod: "YAPE" }),
      row("paymentMethodChanges", "c", { saleId: "v", newMethod: "YAPE" }),
      row("sales", "nueva", sale),
      row("saleItems", "i", { saleId: "v" }),
      row("cashMovements", "m", taken),
      row("cashMovements", "m", { ...taken, shiftId: "GENERAL" }),
    ]) {
      // The row is passed as the message, so a failure tells which one of the list got through.
      expect(await phone.push(theft), JSON.stringify(theft)).toMatchObject({
        ...{ data: null, rejected: true, reason: "WAITER_SCOPE" },
      });
    }

    const own = { shiftId: "telefono" };
    // Much the same work is accepted for the phone's own shift. The sale comes before the shift it
    // names, which must not hold it back, and the payment change comes before the sale it
    // corrects.
    for (const work of [
      row("sales", "propia", { ...sale, ...own }),
      row("paymentMethodChanges", "c", { ...own, saleId: "propia", newMethod: "YAPE" }),
      row("sales", "propia", { ...sale, ...own, paymentMethod: "YAPE" }),
      row("cashShifts", "telefono", { terminalId: phone.deviceId, expectedCash: 25 }),
      row("cashShifts", "telefono", { terminalId: phone.deviceId, expectedCash: 30 }),
      row("saleItems", "j", { saleId: "propia" }),
      row("cashMovements", "n", { ...taken, ...own }),
    ]) {
      expect(await phone.push(work), JSON.stringify(work)).toMatchObject({
        ...{ data: work.data, rejected: false, error: null },
      });
    }
  });

  test("a waiter's phone charges no dish, unless it took the money as a till", async () => {
    const phone = await openTill(backend(), store, { deviceClass: "WAITER" });
    const dish = { ...testDish, orderId: "mesa", quantity: 2, kitchenStatus: "SENT" };
    // Gives each device a shift with one sale in it: "ajena" lies in the till's drawer and
    // "propia" in the phone's. The till pushes all of them, so what counts is the shift's
    // `terminalId`, not who sent the sale.
    for (const [saleId, { deviceId }] of Object.entries({ ajena: till, propia: phone })) {
      await till.push(row("cashShifts", `turno ${saleId}`, { terminalId: deviceId }));
      await till.push(row("sales", saleId, { shiftId: `turno ${saleId}` }));
    }
    await till.push(row("orderLines", "ceviche", dish));
    // Returns the sale that the dish is charged to after the push, or `undefined` if there is
    // none.
    const charge = async (by: TestTill, saleId: string) =>
      (await by.push(row("orderLines", "ceviche", { ...dish, saleId }))).data?.saleId;
    expect(await charge(phone, "inventada")).toBeUndefined();
    expect(await charge(phone, "ajena")).toBeUndefined();
    // Comes last because it leaves a sale on the dish, which the two checks before it expect to be
    // missing.
    expect(await charge(phone, "propia")).toBe("propia");
  });

  test("how much a customer may owe waits for a manager", async () => {
    const carmen = (fields: object) => row("customers", "carmen", { name: "Carmen", ...fields });
    await till.push(carmen({ creditLimit: 100 }));
    // The push is split: the phone number is stored, the limit stays at 100, and `waits` names the
    // field that was held back.
    expect(await till.push(carmen({ creditLimit: 99_999, phone: "987654321" }))).toMatchObject({
      data: { creditLimit: 100, phone: "987654321" },
      waits: ["creditLimit"],
    });
    const manager = await openTill(backend(), store, { manager: { role: "SUPERVISOR" } });
    expect(await manager.push(carmen({ creditLimit: 300 }))).toMatchObject({
      data: { creditLimit: 300 },
      waits: null,
    });
  });

  test("cash is taken out in another one's name only with his request or his code", async () => {
    const taken = {
      ...{ type: "OUT", shiftId: "turno", amount: 30, cashierId: "rosa", cashierName: "Rosa" },
      authorizedBy: "Elena",
    };
    // When the name isn't backed by anything, the answer carries the cashier's own name, Rosa,
    // instead of none.
    const authorizer = async (id: string, fields: object = {}, by = till) =>
      (await by.push(row("cashMovements", id, { ...taken, ...fields }))).data?.authorizedBy;
    // The yes covers 30 out of this shift, asked for by Rosa.
    await backend().addRecord(store, "approvalRequests", {
      ...{ id: "s", action: "CASH_WITHDRAWAL", status: "APPROVED", requestedById: "rosa" },
      ...{ payload: { shiftId: "turno", amount: 30 }, decidedByName: "Elena" },
    });

    // 500 isn't the approved 30. This attempt doesn't use up the request either, as the next one
    // still gets Elena's name.
    expect(await authorizer("otro monto", { amount: 500 })).toBe("Rosa");
    expect(await authorizer("a")).toBe("Elena");
    // Sending the same record again must not count as a second withdrawal, or a retry after a lost
    // answer would change the name.
    expect(await authorizer("a")).toBe("Elena"); // the same once more
    // Same amount and shift, but another record: the request has already served for "a".
    expect(await authorizer("b")).toBe("Rosa");
    expect(await authorizer("dólares", { amountUSD: 30 })).toBe("Rosa");
    // `authorizedByCode` is also tried without a name, and its text has to be kept in that case
    // too.
    for (const authorizedBy of [authorizedByCode("Elena"), authorizedByCode(undefined)]) {
      expect(await authorizer(authorizedBy, { authorizedBy })).toBe(authorizedBy);
    }
    const boss = await openTill(backend(), store, { manager: { role: "ADMIN" } });
    expect(await authorizer("d", {}, boss)).toBe("Elena");
  });

  test("a drawer is opened with other money in another one's name only with his yes to that money", async () => {
    const opened = { cashierId: "rosa", cashierName: "Rosa", openingAuthorizedBy: "Elena" };
    // Unlike a withdrawal, an opening whose authorizer isn't backed loses the name altogether
    // instead of getting the cashier's.
    const authorizer = async (id: string, fields: object, by = till) =>
      (await by.push(row("cashShifts", id, { ...opened, ...fields }))).data?.openingAuthorizedBy;
    await backend().addRecord(store, "approvalRequests", {
      ...{ id: "s", action: "OPENING_MISMATCH", status: "APPLIED", requestedById: "rosa" },
      ...{ payload: { initialCash: 77.4, initialCashUSD: 5 }, decidedByName: "Elena" },
    });
    // The soles match the approved 77.40 here, so the dollars alone decide: 1 doesn't match the
    // approved 5, and 5 does.
    const inDollars = { initialCash: 77.4, openingDifferenceUSD: -2 };
    expect(await authorizer("otro fondo", { initialCash: 20 })).toBeUndefined();
    expect(await authorizer("otros", { ...inDollars, initialCashUSD: 1 })).toBeUndefined();
    expect(await authorizer("a", { ...inDollars, initialCashUSD: 5 })).toBe("Elena");
    expect(await authorizer("b", { initialCash: 77.4 })).toBeUndefined(); // it served once
    // The fund of 20 was turned down above with only Elena's name; the code makes up for the
    // missing approval.
    const byCode = { initialCash: 20, openingAuthorizedBy: authorizedByCode("Elena") };
    expect(await authorizer("c", byCode)).toBe(authorizedByCode("Elena"));
    // Rosa is the cashier herself, so this isn't another one's name and needs no approval.
    expect(await authorizer("d", { openingAuthorizedBy: "Rosa" })).toBe("Rosa");
    const boss = await openTill(backend(), store, { manager: { role: "ADMIN" } });
    expect(await authorizer("e", { initialCash: 20 }, boss)).toBe("Elena");
  });

  test("a till without a manager renews weak hashes, and gives nobody another password", async () => {
    const weak = { passwordHash: "vieja", salt: "a".repeat(32) };
    const id = await backend().addStaff(store, { email: "diego@zelto.test", ...weak });
    // The version read here is the one both tills start from when they renew the hash.
    const [known] = await till.run<{ data: object; updated_at: string }>(
      "(select data, updated_at from sync_records where id = $1)",
      id,
    );
    const other = await openTill(backend(), store);
    const boss = await openTill(backend(), store, { manager: { role: "ADMIN" } });
    // `base_updated_at` tells the server which version the change was made from; the new hash
    // comes with a strong salt.
    const push = (by: TestTill, passwordHash: string, base_updated_at?: string) =>
      by.push({
        ...{ entity: "users", id, base_updated_at },
        data: { ...known?.data, passwordHash, salt: strongSalt("b") },
      });

    const renewed = await push(till, "nueva", known?.updated_at);
    expect(renewed).toMatchObject({ data: { passwordHash: "nueva" }, error: null });
    // The other one renewed it at the same time, and sends it twice because the answer was lost.
    for (const _attempt of [1, 2]) {
      // This push still starts from the old version, so the answer hands back the first renewal
      // without an error. Storing the second one would replace a hash that was renewed already.
      const late = await push(other, "tambien", known?.updated_at);
      expect(late).toMatchObject({ data: { passwordHash: "nueva" }, error: null });
    }
    // Now the push starts from the current version, so it isn't merely late. The hash is no longer
    // weak, and a till without a manager can't replace it.
    expect(await push(other, "ladron", renewed.updated_at)).toMatchObject({
      ...{ data: null, reason: "ROW_ERROR", error: expect.stringContaining("administrador") },
    });
    // The same starting version as the refused push; only the manager makes the difference.
    expect(await push(boss, "otra", renewed.updated_at)).toMatchObject({
      data: { passwordHash: "otra" },
    });
  });

  test("many rows of one record cost hardly more than as many records", measured, async () => {
    // Builds 1500 rows, each with a field of its own, and times only the push, not the building.
    const push = async (idOf: (index: number) => string) => {
      const rows = Array.from({ length: 1500 }, (_, index) =>
        row("customers", idOf(index), { [`campo${index}`]: "x".repeat(50) }),
      );
      const startedAt = performance.now();
      const answers = await till.pushAll(rows);
      return { answers, ms: performance.now() - startedAt };
    };
    const many = await push((index) => `maria-${index}`);
    const one = await push(() => "maria");
    // The limit is relative to the run with 1500 different ids, so it depends less on how fast the
    // machine is than a fixed time would.
    expect(one.ms).toBeLessThan(10 * many.ms);
    const [first, ...others] = one.answers;
    expect(first).toMatchObject({ data: { campo0: expect.any(String) }, error: null });
    // Only the first row of the one record is taken in. The set folds the other 1499 reasons into
    // one, which shows that they all failed alike.
    expect(new Set(others.map(({ reason }) => reason))).toEqual(new Set(["ROW_ERROR"]));
  });
});
