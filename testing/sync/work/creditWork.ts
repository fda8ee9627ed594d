import type { LocalDatabase } from "#core/db/localDatabase";
import { sumSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { CustomerPayment } from "#core/db/records/customer";
import type { TenantId } from "#core/db/records/ids";
import { generateUuid } from "#core/uuid";
import { CreditService } from "#customers/credit/creditService";
import { CustomerService } from "#customers/customerService";
import { testCustomer, testSale, testSaleItem } from "../../records";
import { now, type SimulatedBusiness, type SimulatedTill, type Work } from "./work";

const openingDebt = 40;
const customerOf = (storeId: TenantId) => `${storeId}:customer`;

/** A customer who owed something before buys on credit, brings things back and pays, at several tills. */
export function creditWork(business: SimulatedBusiness): Work {
  /** By customer: what he really paid. */
  const paid = new Map<string, number>();

  const findShift = ({ db, storeId, name }: SimulatedTill): Promise<CashShift | undefined> =>
    db.cashShifts.get(`${storeId}:${name}`);

  async function buy(till: SimulatedTill): Promise<void> {
    const { db, storeId, services } = till;
    const id = generateUuid();
    const amount = business.pick([20, 35.5, 50]);
    const shift = await findShift(till);
    business.note(till, `sells ${id} on credit: ${amount}`);
    const sale = testSale({
      id,
      tenantId: storeId,
      shiftId: shift?.status === "OPEN" ? shift.id : null,
      customerId: customerOf(storeId),
      documentType: "NOTA_VENTA",
      totalAmount: amount,
      paymentMethod: "CREDIT",
      payments: [{ id, method: "CREDIT", amount }],
      items: [testSaleItem({ id: `${id}-1`, saleId: id, productId: "service", noStock: true })],
      createdAt: now(),
    });
    const credit = new CreditService(db, services.sales);
    const input = { sale, tenantId: storeId, validateStock: false };
    await credit.recordCreditSale({ input, actor: business.boss });
  }

  /** Takes the last sale back, or finds out that it was paid by Yape after all. */
  async function correct(till: SimulatedTill): Promise<void> {
    const { db, storeId, corrections } = till;
    const sales = await db.sales
      .where("customerId")
      .equals(customerOf(storeId))
      .sortBy("createdAt");
    const onCredit = sales.filter(
      ({ status, paymentMethod }) => status === "COMPLETED" && paymentMethod === "CREDIT",
    );
    const sale = business.pick(onCredit.slice(-3));
    if (!sale) return;
    const currentShift = (await findShift(till)) ?? null;
    const by = { saleId: sale.id, reason: "Error", currentShift, currentUser: business.boss };
    if (business.chance(0.5)) {
      business.note(till, `voids ${sale.id}, which was on credit`);
      await corrections.cancelSale(by);
    } else {
      business.note(till, `corrects ${sale.id} from credit to Yape`);
      await corrections.changePaymentMethod({ ...by, newMethod: "YAPE" });
    }
  }

  async function pay(till: SimulatedTill): Promise<void> {
    const { db, storeId } = till;
    const customerId = customerOf(storeId);
    const shift = await findShift(till);
    const paymentMethod: CustomerPayment["paymentMethod"] =
      shift?.status === "OPEN" ? business.pick(["CASH", "YAPE"]) : "CARD";
    const amount = business.pick([5, 12.3]);
    business.note(till, `takes ${amount} of the customer's debt: ${paymentMethod}`);
    const payment = {
      tenantId: storeId,
      customerId,
      customerName: "",
      amount,
      paymentMethod,
      cashierId: "user-1",
      cashierName: "Rosa Quispe",
    };
    await new CustomerService(db).recordCustomerPayment(payment, shift ?? null);
    paid.set(customerId, sumSoles([paid.get(customerId) ?? 0, amount]));
  }

  return {
    acts: [buy, buy, correct, pay],

    async prepare(db, storeId) {
      await db.customers.add(
        testCustomer({ id: customerOf(storeId), tenantId: storeId, currentBalance: openingDebt }),
      );
    },

    async check(db) {
      const problems: string[] = [];
      for (const id of business.storeIds.map(customerOf)) {
        const owes = (await db.customers.get(id))?.currentBalance;
        const took = [openingDebt, ...(await creditsOf(db, id))];
        const expected = Math.max(0, sumSoles([...took, -(paid.get(id) ?? 0)]));
        if (owes !== expected) problems.push(`${id} owes ${owes} for ${expected}`);
      }
      return problems;
    },
  };
}

/** What the sales that stand in the end left to pay. */
async function creditsOf(db: LocalDatabase, customerId: string): Promise<number[]> {
  const sales = await db.sales.where("customerId").equals(customerId).toArray();
  return sales
    .filter(({ status, paymentMethod }) => status === "COMPLETED" && paymentMethod === "CREDIT")
    .map(({ totalAmount }) => totalAmount);
}
