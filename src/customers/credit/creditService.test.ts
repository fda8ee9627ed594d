/*
 * Runs sales on credit against the database of a test till and reads back what they left in the
 * sales, the customer, the stock and the shift. The numbers of the fixtures hang together: 50 owed
 * under a limit of 100 leaves room for five pieces at 10, and the sixth needs somebody's approval.
 * Each test starts again from that debt. The last table needs no stored records: it checks how the
 * form for a new customer becomes a record.
 */
import { beforeEach, expect, test } from "vitest";
import type { Actor } from "#access/approvals/approvalRules";
import { currentVoidCode, newVoidCodeSecret } from "#access/approvals/voidCode";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Customer } from "#core/db/records/customer";
import {
  testCustomer,
  testProduct,
  testShift,
  testStoreId,
  testTenant,
  testUser,
} from "../../../testing/records";
import { openTestTill } from "../../../testing/testTill";
import {
  buildCreditCustomer,
  buildCreditSaleRequest,
  type CreditCustomerForm,
} from "./creditSaleRequest";
import { overLimitMessage } from "./creditSaleRules";
import { creditSaleTables, creditSaleTransaction } from "./creditSaleTransaction";
import { CreditService } from "./creditService";

const cashier = testUser();
const supervisor = testUser({ id: "chief", name: "Luis Rojas", role: "SUPERVISOR" });
const voidCodeSecret = newVoidCodeSecret();
/**
 * The code settings let a typed code stand for the approval of "boss". BLOCK is what makes a sale
 * of 101 pieces fail when 100 are in stock.
 */
const store = testTenant({
  voidCodeSecret,
  voidCodeIssuedBy: "boss",
  voidCodeIssuedByName: "Elena Rojas",
  negativeStockPolicy: "BLOCK",
});
/** She owed S/ 50 before anybody kept records. */
const maria = testCustomer({ creditLimit: 100, currentBalance: 50, documentNumber: "45678912" });
const empanada = testProduct({ price: 10, currentStock: 100 });

let db: LocalDatabase;
let till: ReturnType<typeof openTestTill>;
let credit: CreditService;
// The till comes first, since the service has to work on the same database and the same sales
// service that the tests look into.
beforeEach(async () => {
  till = openTestTill();
  db = till.db;
  credit = new CreditService(db, till.sales);
  await db.tenants.add(store);
  await db.cashShifts.add(testShift());
  await db.products.add(empanada);
  await db.customers.add(maria);
});

/**
 * The subtotal repeats the price of 10 by hand, so a new price for the product has to be changed
 * here too.
 */
const requestFor = (quantity: number, customer: Customer = maria) =>
  buildCreditSaleRequest({
    tenantId: testStoreId,
    shiftId: "shift-1",
    user: cashier,
    customer,
    series: "NV01",
    correlative: 1,
    cart: [{ product: empanada, quantity, subtotal: quantity * 10 }],
    tenant: store,
  });

const sell = (quantity: number, actor: Actor = cashier, code?: string) =>
  credit.recordCreditSale({
    input: requestFor(quantity),
    actor,
    authorization: code === undefined ? undefined : { kind: "CODE", code },
  });

/**
 * Takes its list from the tables the transaction covers, so a table added there is compared here
 * as well.
 */
const contentOf = async () =>
  Object.fromEntries(
    await Promise.all(creditSaleTables.map(async (name) => [name, await db.table(name).toArray()])),
  );

test("a sale up to the limit is kept, and so is what the customer owes", async () => {
  // Nobody looks at a code that isn't needed, so a wrong one counts as no try.
  const recorded = await sell(5, cashier, "12");

  // 50 owed + 5 x 10 = 100, which reaches the limit exactly and so needs no approval.
  expect(recorded).toMatchObject({ balance: 100, limitApprovedBy: null });
  expect(recorded.sale).toMatchObject({
    documentType: "NOTA_VENTA",
    status: "COMPLETED",
    totalAmount: 50,
    payments: [{ method: "CREDIT", amount: 50 }],
    customerBusinessName: "María Flores",
    customerDocumentType: "1",
  });
  expect(await db.sales.toArray()).toEqual([recorded.sale]);
  expect(recorded.sale).not.toHaveProperty("creditLimitApprovedById");
  // The first sale on credit fixes the old debt of 50 as the opening balance. Later balances are
  // added up from there.
  expect(await db.customers.get(maria.id)).toMatchObject({
    currentBalance: 100,
    creditOpeningBalance: 50,
    creditOpeningAt: maria.createdAt,
  });
  expect((await db.products.get(empanada.id))?.currentStock).toBe(95);
  expect(await db.cashShifts.get("shift-1")).toMatchObject({
    creditSales: 50,
    totalSales: 50,
    expectedCash: 100,
  });
  // The list and the single ledger are loaded in different ways and must agree.
  expect(await credit.getCreditLedgers(testStoreId)).toEqual([
    await credit.getCustomerLedger(testStoreId, maria.id),
  ]);
});

test("a sale past the limit bears the name of who allowed it, and its code serves once", async () => {
  const code = await currentVoidCode(voidCodeSecret);
  // 50 + 60 = 110 passes the limit by 10, so the code is looked at and its issuer is written on
  // the sale.
  const { sale } = await sell(6, cashier, code);
  expect(sale).toMatchObject({
    creditLimitApprovedById: "boss",
    creditLimitApprovedByName: "Elena Rojas (por código)",
  });
  await expect(sell(6, cashier, code)).rejects.toThrow("Ese código ya se usó");

  // The supervisor's role is enough without a code. 110 + 10 = 120 also shows that the refused
  // sale before it added nothing.
  const byChief = await sell(1, supervisor);
  expect(byChief.limitApprovedBy).toEqual({ id: "chief", name: "Luis Rojas" });
  expect(byChief.sale.creditLimitApprovedById).toBe("chief");
  expect(byChief.balance).toBe(120);
});

// The attempts are functions because the database they use exists once beforeEach has run. In the
// stock case the code is used up before the stock is checked, so the rollback has to give it back.
test.each<[string, () => Promise<unknown>, string]>([
  ["past the limit without a yes", () => sell(6), overLimitMessage],
  ["with a wrong code", () => sell(6, cashier, "12"), "Dato incorrecto. Quedan 4 intentos."],
  [
    "of what isn't in stock, with a right code",
    async () => sell(101, cashier, await currentVoidCode(voidCodeSecret)),
    "Stock insuficiente",
  ],
  [
    "to another store's customer",
    async () => {
      const input = requestFor(1, testCustomer({ id: "foreign" }));
      return credit.recordCreditSale({ input, actor: cashier });
    },
    "Violacion de seguridad multi-tenant: el cliente pertenece a otra tienda",
  ],
])("a sale %s changes nothing", async (_case, attempt, message) => {
  // Added before the first snapshot, so that it stands on both sides of the comparison.
  await db.customers.add(testCustomer({ id: "foreign", tenantId: "other" }));
  // appMeta is compared apart: a wrong code leaves its failed try there, and that must outlast the
  // refused sale.
  const { appMeta: _tries, ...before } = await contentOf();
  await expect(attempt()).rejects.toThrow(message);
  const { appMeta, ...after } = await contentOf();
  expect(after).toEqual(before);
  // A key like this would mean that a code was used up for a sale that was never stored.
  expect(appMeta).not.toContainEqual(
    expect.objectContaining({ key: expect.stringContaining("void-code-step") }),
  );
});

test("what another till sold while the sale was prepared counts too", async () => {
  const input = requestFor(5);
  // At this moment 50 + 50 = 100 is within the limit, so the approver is null.
  const approver = await credit.prepareCreditSale({ input, actor: cashier });
  await sell(1);
  // Calls the transaction directly, because recordCreditSale would prepare the sale again and see
  // the new debt before it got here. Inside, 60 + 50 = 110 is refused.
  const store = () =>
    db.transaction("rw", creditSaleTables, async () =>
      creditSaleTransaction(db, till.sales, input, approver, new Date().toISOString()),
    );
  await expect(store()).rejects.toThrow(overLimitMessage);
  expect(await db.sales.count()).toBe(1);
});

test("a balance is worked out anew from the records, and the debt from before stays", async () => {
  await sell(2);
  // A wrong stored balance must not leak into the result: the opening 50 + 2 x 10 = 70 replaces
  // the 999.
  await db.customers.update(maria.id, { currentBalance: 999 });
  expect(await credit.recalculateCustomerBalance(testStoreId, maria.id)).toBe(70);
  expect((await db.customers.get(maria.id))?.currentBalance).toBe(70);
});

/**
 * Typed the way people type: spaces around the name, a country prefix, a comma for the decimals
 * and notes that are blank.
 */
const form: CreditCustomerForm = {
  name: " Bodega Anita ",
  phone: "+51 987 654 321",
  documentNumber: "20601234567",
  docType: "RUC",
  creditLimit: "350,5",
  notes: " ",
};

// The same form gives 350.5 to a supervisor and the default of 200 to a cashier. A RUC makes the
// customer wholesale, a DNI retail.
test.each<[string, Partial<CreditCustomerForm>, Actor, Partial<Customer>]>([
  [
    "a supervisor decides the limit",
    {},
    supervisor,
    { name: "BODEGA ANITA", phone: "987654321", customerType: "WHOLESALE", creditLimit: 350.5 },
  ],
  ["a cashier can't", {}, cashier, { creditLimit: 200 }],
  ["0 is no limit", { creditLimit: "0" }, supervisor, { creditLimit: 200 }],
  [
    "a landline stays as it was typed",
    { phone: " (01) 456 7890 ", docType: "DNI" },
    cashier,
    { phone: "(01) 456 7890", customerType: "RETAIL" },
  ],
])("a new customer: %s", (_case, fields, actor, expected) => {
  const customer = buildCreditCustomer({ ...form, ...fields }, testStoreId, actor);
  expect(customer).toMatchObject({ ...expected, creditOpeningBalance: 0, currentBalance: 0 });
  // Blank notes leave the field out altogether instead of storing an empty text.
  expect(customer).not.toHaveProperty("notes");
});
