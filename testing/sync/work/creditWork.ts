import type { LocalDatabase } from "#core/db/localDatabase";
import { subtractSoles, sumSoles } from "#core/db/money/soles";
import type { Customer } from "#core/db/records/customer";
import type { TenantId } from "#core/db/records/ids";
import { generateUuid } from "#core/uuid";
import { testCustomer, testSale, testSaleItem } from "../../records";
import { now, type SimulatedBusiness, type SimulatedTill, type Work } from "./work";

const openingDebt = 40;
const customerOf = (storeId: TenantId) => `${storeId}:customer`;

/** A customer who owed something before buys on credit and pays, at several tills. What he owes is worked out anew. */
export function creditWork(business: SimulatedBusiness): Work {
  const tables = ["customers", "sales", "customerPayments", "saleItems"];

  async function buy(till: SimulatedTill): Promise<void> {
    const { db, storeId } = till;
    const id = generateUuid();
    const amount = business.pick([20, 35.5, 50]);
    business.note(till, `sells ${id} on credit: ${amount}`);
    await db.transaction("rw", tables, async () => {
      await fixOpeningDebt(db, customerOf(storeId));
      await db.sales.add(
        testSale({
          id,
          tenantId: storeId,
          shiftId: null,
          customerId: customerOf(storeId),
          totalAmount: amount,
          paymentMethod: "CREDIT",
          payments: [{ id, method: "CREDIT", amount }],
          items: [testSaleItem({ id: `${id}-1`, saleId: id, productId: "service", noStock: true })],
          createdAt: now(),
        }),
      );
      await refreshDebt(db, customerOf(storeId));
    });
  }

  async function pay(till: SimulatedTill): Promise<void> {
    const { db, storeId } = till;
    business.note(till, "takes 5 of the customer's debt");
    await db.transaction("rw", tables, async () => {
      await fixOpeningDebt(db, customerOf(storeId));
      await db.customerPayments.add({
        id: generateUuid(),
        tenantId: storeId,
        customerId: customerOf(storeId),
        customerName: "María Flores",
        amount: 5,
        paymentMethod: "YAPE",
        shiftId: null,
        cashierId: "user-1",
        cashierName: "Rosa Quispe",
        createdAt: now(),
      });
      await refreshDebt(db, customerOf(storeId));
    });
  }

  return {
    acts: [buy, pay],

    async prepare(db, storeId) {
      await db.customers.add(
        testCustomer({ id: customerOf(storeId), tenantId: storeId, currentBalance: openingDebt }),
      );
    },

    async copy(db) {
      await db.transaction("rw", tables, async () => {
        for (const storeId of business.storeIds) await refreshDebt(db, customerOf(storeId));
      });
    },

    async check(db) {
      const problems: string[] = [];
      for (const id of business.storeIds.map(customerOf)) {
        const owes = (await db.customers.get(id))?.currentBalance;
        const expected = Math.max(0, sumSoles([openingDebt, await movedDebt(db, id)]));
        if (owes !== expected) problems.push(`${id} owes ${owes} for ${expected}`);
      }
      return problems;
    },
  };
}

/** What the records explain of a customer's debt. */
async function movedDebt(db: LocalDatabase, customerId: string): Promise<number> {
  const sales = await db.sales.where("customerId").equals(customerId).toArray();
  const payments = await db.customerPayments.where("customerId").equals(customerId).toArray();
  const bought = sales.filter(({ status }) => status === "COMPLETED");
  return subtractSoles(
    sumSoles(bought.map(({ totalAmount }) => totalAmount)),
    sumSoles(payments.map(({ amount }) => amount)),
  );
}

/** The debt from before is fixed once, from what the device knows then. */
async function fixOpeningDebt(db: LocalDatabase, customerId: string): Promise<void> {
  const customer = await db.customers.get(customerId);
  if (!customer || customer.creditOpeningBalance !== undefined) return;
  const opening = subtractSoles(customer.currentBalance, await movedDebt(db, customerId));
  await db.customers.put({ ...customer, creditOpeningBalance: Math.max(0, opening) });
}

async function refreshDebt(db: LocalDatabase, customerId: string): Promise<void> {
  const customer: Customer | undefined = await db.customers.get(customerId);
  if (customer?.creditOpeningBalance === undefined) return;
  const moved = await movedDebt(db, customerId);
  const currentBalance = Math.max(0, sumSoles([customer.creditOpeningBalance, moved]));
  if (currentBalance !== customer.currentBalance) {
    await db.customers.put({ ...customer, currentBalance });
  }
}
