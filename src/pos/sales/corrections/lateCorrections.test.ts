import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { settleAfterSync } from "#app/lifecycle/settleAfterSync";
import { ShiftService } from "#cash/shiftService";
import type { CashShift } from "#core/db/records/cashShift";
import type { Customer } from "#core/db/records/customer";
import type { PaymentMethod, Sale } from "#core/db/records/sale";
import { loadCustomerLedger } from "#customers/ledger/customerLedger";
import { startTestBackend, type TestBackend } from "../../../../testing/backend/testBackend";
import {
  testCustomer,
  testProduct,
  testSale,
  testShift,
  testUser,
} from "../../../../testing/records";
import { openTill, type TestTill } from "../../../../testing/sync/testTill";
import { pause } from "../../../../testing/sync/work/work";
import { openTestTill } from "../../../../testing/testTill";
import { SaleCorrectionService } from "./saleCorrectionService";

// Two tills without a connection correct the same sale; the first one to send it stands.

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend();
});
afterAll(() => backend.stop());

let tills: [TestTill, TestTill];
beforeEach(async () => {
  const [storeId = ""] = await backend.addBusiness();
  tills = [await openTill(backend, storeId), await openTill(backend, storeId)];
});

async function sellAt(till: TestTill, fields: Partial<Sale> = {}): Promise<void> {
  const { db, storeId: tenantId } = till;
  await syncAll();
  await db.products.add(testProduct({ tenantId, currentStock: 10 }));
  await db.cashShifts.bulkAdd(
    ["caja-0", "caja-1"].map((id) => testShift({ id, tenantId, terminalId: id })),
  );
  const document = { documentType: "NOTA_VENTA", shiftId: "caja-0" } as const;
  const sale = testSale({ tenantId, ...document, ...fields });
  await openTestTill({ db }).sales.processSaleTransaction({ sale, tenantId });
  await syncAll();
}

async function syncAll(): Promise<void> {
  for (let round = 0; round < 3; round++) {
    for (const till of tills) {
      expect(await till.sync()).toMatchObject({ success: true });
      await settleAfterSync(till.db);
    }
  }
}

const boss = testUser({ id: "boss", name: "Elena Rojas", role: "ADMIN" });
const serviceOf = ({ db }: TestTill) => {
  const services = openTestTill({ db });
  return new SaleCorrectionService(db, services.sales, services.deviceSeries);
};
const request = (till: TestTill, currentShift: CashShift | null) => ({
  saleId: "sale-1",
  reason: "Error",
  currentUser: { ...boss, tenantId: till.storeId },
  currentShift,
});

/** Each till pays the money back out of its own drawer, unless another one is named. */
async function voidAt(till: TestTill, shiftId = `caja-${tills.indexOf(till)}`): Promise<void> {
  const shift = await till.db.cashShifts.get(shiftId);
  await serviceOf(till).cancelSale(request(till, shift ?? null));
}
const payWith = (till: TestTill, newMethod: PaymentMethod) =>
  serviceOf(till).changePaymentMethod({ ...request(till, null), newMethod });

const shiftsAt = ({ db }: TestTill) => db.cashShifts.bulkGet(["caja-0", "caja-1"]);

test("both void it: one restock, one void, and the second payout is a withdrawal", async () => {
  const [first, second] = tills;
  await sellAt(first);
  await voidAt(first);
  await voidAt(second);
  await first.sync();
  second.network = "deaf"; // and then the power goes
  await second.sync();
  second.network = "on";
  const closed = { status: "CLOSED", actualCash: 91, difference: 0 } as const;
  await second.db.cashShifts.update("caja-1", closed);
  await syncAll();

  for (const till of tills) {
    expect(await till.db.products.get("product-1")).toMatchObject({ currentStock: 10 });
    expect(await till.db.saleCancellations.count()).toBe(1);
    expect(await till.db.sales.get("sale-1")).not.toHaveProperty("refundShiftId");
    expect(await shiftsAt(till)).toMatchObject([
      { expectedCash: 100, cashSales: 0, totalSales: 0, salesCount: 0, cashWithdrawals: 0 },
      {
        ...closed,
        expectedCash: 91,
        cashSales: 0,
        totalSales: 0,
        salesCount: 0,
        cashWithdrawals: 9,
      },
    ]);
    expect(await till.db.cashMovements.toArray()).toMatchObject([
      {
        shiftId: "caja-1",
        type: "OUT",
        amount: 9,
        reason: "OTRO",
        notes: "Devolución de N001-000001: otra caja ya la había anulado",
        authorizedBy: "Rosa Quispe",
      },
    ]);
  }
});

test("the owner voids from afar what the till voids, too: its drawer paid once", async () => {
  const [till, phone] = tills;
  await sellAt(till);
  await voidAt(phone, "none");
  await voidAt(till);
  await phone.sync();
  await syncAll();
  for (const { db } of tills) {
    expect(await db.cashShifts.get("caja-0")).toMatchObject({ expectedCash: 100 });
    expect(await db.cashMovements.count()).toBe(0);
  }
});

test("three void it, two of them out of one drawer: that one paid once", async () => {
  const [first, second] = tills;
  await sellAt(first);
  const phone = await openTill(backend, first.storeId);
  tills.push(phone);
  await syncAll();
  await voidAt(first, "caja-1");
  await voidAt(second, "caja-0");
  await voidAt(phone, "none");
  await syncAll();
  for (const till of tills) {
    expect(await shiftsAt(till)).toMatchObject([{ expectedCash: 100 }, { expectedCash: 91 }]);
  }
});

test("dollars that were paid back twice are gone, too", async () => {
  const [first, second] = tills;
  const payments = [{ id: "p", method: "CASH", amount: 10 }] as const;
  await sellAt(first, { currency: "USD", exchangeRate: 3.75, totalAmount: 37.5, payments });
  await voidAt(first);
  await voidAt(second);
  await syncAll();
  expect(await shiftsAt(first)).toMatchObject([
    { expectedCashUSD: 0, cashSalesUSD: 0 },
    { expectedCashUSD: -10, cashSalesUSD: 0, cashWithdrawalsUSD: 10, expectedCash: 100 },
  ]);
});

test.each([
  ["the till", 0],
  ["the owner's phone", 1],
])(
  "a closed shift's sale is voided at a till and from a phone: the drawer that paid lacks it, first sent by %s",
  async (_case, first) => {
    const [atTill, phone] = tills;
    await sellAt(atTill);
    const closedAt = new Date().toISOString();
    const closed = { status: "CLOSED", closedAt, actualCash: 109, difference: 0 } as const;
    await atTill.db.cashShifts.update("caja-0", closed);
    await syncAll();
    await voidAt(atTill, "caja-1");
    await voidAt(phone, "none");
    await tills[first]?.sync();
    await syncAll();

    for (const { db } of tills) {
      expect(await db.cashShifts.bulkGet(["caja-0", "caja-1"])).toMatchObject([
        { ...closed, expectedCash: 109 },
        { expectedCash: 91 },
      ]);
      const between = await db.cashMovements.where("shiftId").equals("GENERAL").toArray();
      expect(between.map(({ type, amount }) => [type, amount]).sort()).toEqual([
        ["IN", 9],
        ["OUT", 9],
      ]);
    }
  },
);

test.each<[string, (till: TestTill) => Promise<void>, (till: TestTill) => Promise<void>, object]>([
  [
    "both correct its payment",
    (till) => payWith(till, "YAPE"),
    (till) => payWith(till, "CARD"),
    { expectedCash: 100, cashSales: 0, yapeSales: 9, cardSales: 0, totalSales: 9, salesCount: 1 },
  ],
  [
    "one voids it, and the other corrects its payment too late",
    voidAt,
    (till) => payWith(till, "CARD"),
    { expectedCash: 91, cashSales: -9, cardSales: 9, totalSales: 0 },
  ],
  [
    "one corrects its payment, and the other pays it back in cash, unaware",
    (till) => payWith(till, "CARD"),
    async (till) => {
      await voidAt(till);
      await tills[0].sync();
      till.network = "deaf";
      await till.sync();
      till.network = "on";
    },
    { expectedCash: 100, cashSales: 0, cardSales: 9, totalSales: 9, salesCount: 1 },
  ],
  [
    "one corrects its payment and closes the shift, and the other voids it there, unaware",
    async (till) => {
      await payWith(till, "CARD");
      const closedAt = new Date().toISOString();
      const closed = { status: "CLOSED", closedAt, actualCash: 100, difference: 0 } as const;
      await till.db.cashShifts.update("caja-0", closed);
      await pause();
    },
    (till) => voidAt(till, "caja-0"),
    { status: "CLOSED", actualCash: 100, expectedCash: 100, cashSales: 0, cardSales: 9 },
  ],
  [
    "one corrects its payment twice, too late",
    (till) => payWith(till, "YAPE"),
    async (till) => {
      await payWith(till, "CARD");
      await tills[0].sync();
      till.network = "deaf";
      await till.sync();
      till.network = "on";
      await payWith(till, "TRANSFER");
    },
    { expectedCash: 100, yapeSales: 9, cardSales: 0, transferSales: 0, totalSales: 9 },
  ],
])("%s", async (_case, one, other, shift) => {
  const [first, second] = tills;
  await sellAt(first);
  await one(first);
  await other(second);
  await syncAll();
  for (const till of tills) expect((await shiftsAt(till))[0]).toMatchObject(shift);
});

const by = (method: PaymentMethod, amount: number) => ({ id: method, method, amount });
const inDollars = {
  currency: "USD",
  exchangeRate: 3.75,
  totalAmount: 26,
  changeUSD: 3.07,
} as const;

test.each<
  [string, Partial<Sale>, PaymentMethod[], sold: Partial<CashShift>, paidBack: Partial<CashShift>]
>([
  ["cash that was Yape", {}, ["YAPE"], { expectedCash: 100, yapeSales: 9 }, { expectedCash: 91 }],
  [
    "Yape that was cash",
    { paymentMethod: "YAPE", payments: [by("YAPE", 9)] },
    ["CASH"],
    { expectedCash: 109, yapeSales: 0 },
    { expectedCash: 100, yapeSales: -9 },
  ],
  [
    "cash that was Yape, no, card",
    {},
    ["YAPE", "CARD"],
    { expectedCash: 100, yapeSales: 0, cardSales: 9 },
    { expectedCash: 91, cardSales: 0 },
  ],
  ["cash that was cash after all", {}, ["CARD", "CASH"], { expectedCash: 109 }, { cashSales: -9 }],
  [
    "cash and card that were Yape",
    { paymentMethod: "MIXED", payments: [by("CASH", 10), by("CARD", 4)], changePEN: 5 },
    ["YAPE"],
    { expectedCash: 100, cardSales: 0, yapeSales: 9 },
    { expectedCash: 95, cardSales: -4, yapeSales: 0 },
  ],
  [
    "dollars that were soles",
    { ...inDollars, payments: [by("CASH", 10)] },
    ["CASH"],
    { expectedCash: 126, expectedCashUSD: 0 },
    { expectedCash: 111.5, expectedCashUSD: -10 },
  ],
])("%s: one drawer has what came in, and another one pays back, unaware", async (...row) => {
  const [, sale, methods, ...shifts] = row;
  const [first, second] = tills;
  await sellAt(first, sale);
  for (const method of methods) await payWith(first, method);
  await voidAt(second);
  await syncAll();
  for (const till of tills) expect(await shiftsAt(till)).toMatchObject(shifts);
});

test.each([0, 1])(
  "the till that knew how it was paid voids it, too: its drawer pays nothing besides, first sent by %i",
  async (sender) => {
    const [till, phone] = tills;
    await sellAt(till);
    await payWith(till, "CARD");
    await voidAt(till);
    await voidAt(phone, "none");
    await tills[sender]?.sync();
    await syncAll();
    for (const { db } of tills) {
      const sold = await db.cashShifts.get("caja-0");
      expect(sold).toMatchObject({ expectedCash: 100, cashSales: 0, cardSales: 0 });
    }
  },
);

async function sellOnCreditAt(till: TestTill): Promise<Customer> {
  const customer = testCustomer({ tenantId: till.storeId });
  await till.db.customers.add(customer);
  await sellAt(till, {
    ...{ customerId: customer.id, customerBusinessName: customer.name, paymentMethod: "CREDIT" },
    payments: [{ id: "p", method: "CREDIT", amount: 9 }],
  });
  return customer;
}

const payInCash = (till: TestTill) => payWith(till, "CASH");

async function payAndClose(till: TestTill): Promise<void> {
  await payInCash(till);
  const closedAt = new Date().toISOString();
  const closed = { status: "CLOSED", closedAt, actualCash: 109, difference: 0 } as const;
  await till.db.cashShifts.update("caja-0", closed);
}

test.each<[string, first: number, atFirst: (till: TestTill) => Promise<void>, owed: number]>([
  ["the till where it was paid, which is closed by then", 0, payAndClose, 9],
  ["the till that voids it", 1, payInCash, 9],
  [
    "the till that voids it, when the other one has given the money back",
    1,
    async (till) => {
      await payInCash(till);
      await voidAt(till);
    },
    0,
  ],
])("a fiado is voided here and was paid there: he is owed it, first sent by %s", async (...row) => {
  const [, first, atFirst, owed] = row;
  const [paidAt, voidedAt] = tills;
  const customer = await sellOnCreditAt(paidAt);
  await atFirst(paidAt);
  await voidAt(voidedAt);
  await tills[first]?.sync();
  await syncAll();

  for (const { db, storeId } of tills) {
    const { ledger } = await loadCustomerLedger(db, storeId, customer.id);
    expect(ledger).toMatchObject({ balance: 0, favorBalance: owed });
    expect(await db.cashShifts.bulkGet(["caja-0", "caja-1"])).toMatchObject([
      { expectedCash: 100 + owed, cashSales: 0, cashDeposits: 9 },
      { expectedCash: 100, cashSales: 0 },
    ]);
  }
});

test("nobody is owed what he got back: the void that says so is the first one", async () => {
  const [first, second] = tills;
  const customer = await sellOnCreditAt(first);
  await payInCash(first);
  await voidAt(first);
  await voidAt(second);
  await first.sync();
  second.beforeRequest = async (path) => {
    if (path.endsWith("push_sync_records")) second.network = "off"; // it has heard of the payment by then
  };
  await second.sync();
  await settleAfterSync(second.db);
  second.beforeRequest = async () => {};
  second.network = "on";
  await syncAll();

  for (const till of tills) {
    const { ledger } = await loadCustomerLedger(till.db, till.storeId, customer.id);
    expect(ledger).toMatchObject({ balance: 0, favorBalance: 0 });
    expect(await shiftsAt(till)).toMatchObject([{ expectedCash: 100 }, { expectedCash: 100 }]);
  }
});

test("what a closed drawer gave back of a fiado isn't missing there, whoever else voided it", async () => {
  const [first, second] = tills;
  const customer = await sellOnCreditAt(first);
  await payAndClose(first);
  await first.sync();
  await voidAt(first, "none");
  await voidAt(second);
  await second.sync();
  await syncAll();

  for (const { db, storeId } of tills) {
    const { ledger } = await loadCustomerLedger(db, storeId, customer.id);
    expect(ledger).toMatchObject({ balance: 0, favorBalance: 0 });
    const drawer = await new ShiftService(db).getClosedDrawer(storeId, "caja-0");
    expect(drawer.PEN).toBe(100);
  }
});

test("what the main store took for a branch's fiado is in the customer's favour, too", async () => {
  const [mainId = "", branchId = ""] = await backend.addBusiness({ branches: 1 });
  const branch = await openTill(backend, branchId);
  const main = await openTill(backend, mainId);
  tills = [branch, main];
  const customer = await sellOnCreditAt(branch);
  await payInCash(main);
  await voidAt(branch);
  await syncAll();
  for (const { db } of tills) {
    const { ledger } = await loadCustomerLedger(db, branchId, customer.id);
    expect(ledger).toMatchObject({ balance: 0, favorBalance: 9 });
  }
});
