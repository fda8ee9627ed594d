import type { LocalDatabase } from "#core/db/localDatabase";
import { sumSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { CustomerPayment } from "#core/db/records/customer";
import type { TenantId } from "#core/db/records/ids";
import { generateUuid } from "#core/uuid";
import { CreditService } from "#customers/credit/creditService";
import { CustomerService } from "#customers/customerService";
import { loadCustomerLedger } from "#customers/ledger/customerLedger";
import { paymentVoidId, standingPayments } from "#customers/moneyBack/moneyBackRules";
import { MoneyBackService } from "#customers/moneyBack/moneyBackService";
import { testCustomer, testSale, testSaleItem } from "../../records";
import { now, refusal, type SimulatedBusiness, type SimulatedTill, type Work } from "./work";

const openingDebt = 40;
const customerOf = (storeId: TenantId) => `${storeId}:customer`;

/** A customer who owed something before buys on credit, brings things back and pays, at several tills. */
export function creditWork(business: SimulatedBusiness): Work {
  /** What customers really paid, and got back below zero. A payment is voided once by each drawer. */
  const paid = new Map<string, { readonly customerId: string; readonly amount: number }>();
  /** Sales that turned out to be paid. */
  const settled = new Set<string>();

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

  /** Takes the last sale back, or finds out that it was paid after all. */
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
      const newMethod = sale.totalAmount === 50 ? "CASH" : "YAPE";
      business.note(till, `corrects ${sale.id} from credit to ${newMethod}`);
      const isOpen = await corrections
        .changePaymentMethod({ ...by, newMethod })
        .then(() => true, refusal); // he had paid the debt already
      if (isOpen) settled.add(sale.id);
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
    paid.set(generateUuid(), { customerId, amount });
  }

  async function voidPayment(till: SimulatedTill): Promise<void> {
    const { db, storeId } = till;
    const customerId = customerOf(storeId);
    const payments = await db.customerPayments
      .where("customerId")
      .equals(customerId)
      .sortBy("createdAt");
    const payment = business.pick(standingPayments(payments).slice(-3));
    const currentShift = await findShift(till);
    if (!payment || payment.amount < 0 || currentShift?.status !== "OPEN") return;
    const by = { reason: "Error", actor: business.boss, currentShift };
    const isInDrawer = await new MoneyBackService(db)
      .voidPayment({ payment, ...by })
      .then(() => true, refusal);
    if (!isInDrawer) return;
    business.note(till, `voids the payment ${payment.id} of ${payment.amount}`);
    paid.set(paymentVoidId(payment, currentShift.id), { customerId, amount: -payment.amount });
  }

  async function refund(till: SimulatedTill): Promise<void> {
    const { db, storeId } = till;
    const { customer, ledger } = await loadCustomerLedger(db, storeId, customerOf(storeId));
    const amount = ledger.favorBalance;
    if (amount <= 0) return;
    business.note(till, `gives the customer ${amount} back`);
    const by = { reason: "", actor: business.boss, currentShift: null };
    await new MoneyBackService(db).refund({ customer, amount, paymentMethod: "YAPE", ...by });
    paid.set(generateUuid(), { customerId: customer.id, amount: -amount });
  }

  return {
    acts: [buy, buy, correct, pay, pay, voidPayment, refund],

    async prepare(db, storeId) {
      await db.customers.add(
        testCustomer({ id: customerOf(storeId), tenantId: storeId, currentBalance: openingDebt }),
      );
    },

    async check(db) {
      const problems: string[] = [];
      for (const id of business.storeIds.map(customerOf)) {
        const owes = (await db.customers.get(id))?.currentBalance;
        const took = [openingDebt, ...(await creditsOf(db, id, settled))];
        const gave = [...paid.values()].flatMap((one) =>
          one.customerId === id ? -one.amount : [],
        );
        const expected = Math.max(0, sumSoles([...took, ...gave]));
        if (owes !== expected) problems.push(`${id} owes ${owes} for ${expected}`);
      }
      return problems;
    },
  };
}

/** What the sales that stand in the end left to pay. One till voided what he had paid at another: that is his. */
async function creditsOf(
  db: LocalDatabase,
  customerId: string,
  settled: ReadonlySet<string>,
): Promise<number[]> {
  const sales = await db.sales.where("customerId").equals(customerId).toArray();
  const onCredit = sales.filter(({ paymentMethod }) => paymentMethod === "CREDIT");
  return onCredit.flatMap(({ id, status, totalAmount }) => {
    if (status === "COMPLETED") return totalAmount;
    return settled.has(id) ? -totalAmount : [];
  });
}
