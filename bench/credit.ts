/*
 * Compares a sale on credit with the same sale in cash, and times working out the debts of many
 * customers. The sales go through the real services on a test till's database, filled beforehand
 * with 1,000 or 50,000 sales. Cash, a customer with few sales and one with many take turns, and
 * the middle times are reported, with credit also as a multiple of cash. The debts are worked out
 * in memory alone, from records made before the clock starts.
 */
import type { CustomerId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { buildCreditSaleRequest } from "#customers/credit/creditSaleRequest";
import { CreditService } from "#customers/credit/creditService";
import { buildCustomerLedgers } from "#customers/ledger/ledgerRules";
import { withSinglePaymentMethod } from "#pos/sales/paymentSplitRules";
import {
  testCustomer,
  testProduct,
  testSale,
  testShift,
  testStoreId,
  testTenant,
  testUser,
} from "../testing/records";
import { openTestTill } from "../testing/testTill";
import type { Bench } from "./page";
import { middleOf, millisecondsOf, timeOf } from "./timing";

export const benches: readonly Bench[] = [
  { name: "5 lines on credit in a store with 1,000 sales", run: () => compareSales(1_000) },
  { name: "5 lines on credit in a store with 50,000 sales", run: () => compareSales(50_000) },
  { name: "What 2,000 customers owe after 50,000 sales", run: () => timeOf(workOutDebts(), 50) },
];

/**
 * Each run sells 2 of each product 180 times, 360 in all, so the stock never runs out. The credit
 * limit below is high for the same reason.
 */
const products = ["Pan", "Leche", "Café", "Azúcar", "Mantequilla"].map((name) =>
  testProduct({ id: name, name, currentStock: 1_000_000 }),
);
const cart = products.map((product) => ({ product, quantity: 2, subtotal: 9 }));
const user = testUser();
const known = { creditLimit: 1_000_000, creditOpeningBalance: 0 };

/** A third of the sales bear a customer's name, and one in thirty of those is on credit. */
const salesBefore = (count: number, customerOf: (place: number) => CustomerId): Sale[] =>
  Array.from({ length: count }, (_, index): Sale => {
    const id = `before-${index}`;
    // The place numbers the sales that have a customer: index 90 is place 30.
    const customerId = index % 3 === 0 ? customerOf(index / 3) : null;
    const sale = testSale({ id, customerId, series: "B4K7", correlative: index + 1 });
    // Whatever divides by 90 also divides by 3, so a sale on credit never lacks its customer.
    return index % 90 === 0 ? withSinglePaymentMethod(sale, "CREDIT", id) : sale;
  });

/** In turns, so that whatever else the computer does slows all of them alike. */
async function compareSales(count: number): Promise<string> {
  const { db, sales } = openTestTill();
  const credit = new CreditService(db, sales);
  const newcomer = testCustomer({ ...known, id: "newcomer" });
  const regular = testCustomer({ ...known, id: "regular" });
  await db.tenants.add(testTenant());
  await db.cashShifts.add(testShift());
  await db.products.bulkAdd(products);
  await db.customers.bulkAdd([newcomer, regular]);
  // The newcomer gets places 0 to 9, with one sale on credit. The regular gets the next 3,000, of
  // which 100 are on credit, but only if the store has that many: with 1,000 sales the places end
  // at 333, which leaves 324 and 11. Place 3,010 goes to other-1010.
  const nameOf = (place: number) =>
    place < 10 ? "newcomer" : place < 3_010 ? "regular" : `other-${place % 2_000}`;
  await db.sales.bulkAdd(salesBefore(count, nameOf));

  // Both paid what they took before.
  await db.customerPayments.bulkAdd(
    [newcomer, regular].map(({ id }) => ({
      ...{ id, tenantId: testStoreId, customerId: id, customerName: id, amount: 1_000 },
      ...{ paymentMethod: "YAPE", shiftId: null, cashierId: user.id, cashierName: user.name },
      createdAt: new Date().toISOString(),
    })),
  );

  // Built anew for every sale, because each needs its own next number. Reading that number is part
  // of the time in all three cases.
  const requestFor = async (customer: typeof regular) =>
    buildCreditSaleRequest({
      ...(await sales.getNextCorrelative(testStoreId, "NOTA_VENTA")),
      tenantId: testStoreId,
      shiftId: "shift-1",
      user,
      customer,
      cart,
    });
  const inCash = async () => {
    const { sale, ...request } = await requestFor(newcomer);
    // The same five lines with another payment and no customer, so that the ratio shows what
    // credit adds.
    const paid = { ...withSinglePaymentMethod(sale, "CASH", sale.id), customerId: null };
    await sales.processSaleTransaction({ ...request, sale: paid });
  };
  const onCredit = async (customer: typeof regular) =>
    credit.recordCreditSale({ input: await requestFor(customer), actor: user });

  const times = { cash: [] as number[], newcomer: [] as number[], regular: [] as number[] };
  for (let round = 0; round < 60; round++) {
    times.cash.push(await millisecondsOf(inCash));
    times.newcomer.push(await millisecondsOf(() => onCredit(newcomer)));
    times.regular.push(await millisecondsOf(() => onCredit(regular)));
  }
  await db.delete();
  // The middle one of 60 is hardly moved by a few slow rounds.
  const cash = middleOf(times.cash);
  const figure = (list: readonly number[]) =>
    `${middleOf(list).toFixed(1)} ms (${(middleOf(list) / cash).toFixed(2)} times)`;
  return `${figure(times.newcomer)} for a new customer, ${figure(times.regular)} for a regular one, ${cash.toFixed(1)} ms in cash`;
}

/**
 * Returns a function so that making the 50,000 sales stays out of the figure. They have 16,667
 * places, which gives each of the 2,000 customers eight or nine sales.
 */
function workOutDebts(): () => unknown {
  const customers = Array.from({ length: 2_000 }, (_, index) =>
    testCustomer({ id: `customer-${index}`, creditOpeningBalance: 0 }),
  );
  const sales = salesBefore(50_000, (place) => `customer-${place % 2_000}`);
  return () => buildCustomerLedgers(customers, sales, []);
}
