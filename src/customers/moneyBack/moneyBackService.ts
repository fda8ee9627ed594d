import type { Actor, Authorization, Authorizer } from "#access/approvals/approvalRules";
import {
  approvalTables,
  consumeApproval,
  resolveAuthorization,
} from "#access/approvals/authorization";
import { expectedCashOf } from "#cash/shiftTotalsRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Soles } from "#core/db/money/cents";
import { roundSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import { generateUuid } from "#core/uuid";
import {
  bookCustomerPayment,
  customerPaymentTables,
  findOpenShift,
} from "../customerPaymentTransaction";
import {
  assertStore,
  loadCustomerChecked,
  loadCustomerCreditRecords,
  loadCustomerLedger,
} from "../ledger/customerLedger";
import {
  checkPaymentVoid,
  checkRefund,
  givenBackPayments,
  lacksDrawerText,
  paymentVoidId,
} from "./moneyBackRules";

interface MoneyBack {
  readonly reason: string;
  readonly actor: Actor;
  readonly authorization?: Authorization | undefined;
  /** The one in which somebody works here. */
  readonly currentShift: CashShift | null;
}

export interface PaymentVoid extends MoneyBack {
  readonly payment: CustomerPayment;
}

export interface Refund extends MoneyBack {
  readonly customer: Customer;
  readonly amount: Soles;
  readonly paymentMethod: CustomerPayment["paymentMethod"];
}

/** Money that goes back to customers: a payment that shouldn't stand, and what they paid beyond their debt. */
export class MoneyBackService {
  constructor(private readonly db: LocalDatabase) {}

  /** Takes a payment back whole; cash leaves the drawer that is open here. */
  async voidPayment({ payment, currentShift, ...by }: PaymentVoid): Promise<void> {
    const { db } = this;
    const { id, tenantId, paymentMethod, notes: _, ...voided } = payment;
    assertStore(tenantId);
    const authorizer = await resolveAuthorization(db, {
      ...by,
      tenantId,
      action: "CANCEL_SALE",
      expected: { customerPaymentId: id },
    });

    await db.transaction("rw", moneyBackTables, async () => {
      // What only an app or a card terminal tells counts where it came in, if nobody works here.
      const tookIt = paymentMethod === "CASH" ? null : payment.shiftId;
      const shift =
        (await findOpenShift(db, tenantId, currentShift?.id)) ??
        (await findOpenShift(db, tenantId, tookIt));
      const { customerId } = payment;
      const customer = await loadCustomerChecked(db, tenantId, customerId);
      const { sales, payments } = await loadCustomerCreditRecords(db, tenantId, customerId);
      checkPaymentVoid({
        reason: by.reason,
        amount: payment.amount,
        stored: [
          payments.find((one) => one.id === id),
          payments.find(({ voidsPaymentId }) => voidsPaymentId === id),
        ],
        isGivenBack: givenBackPayments(customer, sales, payments).has(id),
        inDrawer: cashInDrawer(paymentMethod, shift),
      });
      await consumeApproval(db, by.authorization, authorizer);
      await bookCustomerPayment(db, {
        payment: {
          ...voided,
          ...signedBy(by, authorizer),
          id: paymentVoidId(payment, shift?.id),
          tenantId,
          paymentMethod,
          amount: -payment.amount,
          voidsPaymentId: id,
        },
        shift,
        cashNotes: "Abono anulado de cliente",
        cashAuthorizedBy: authorizer?.name ?? by.actor.name,
      });
    });
  }

  /** Gives back some of what the customer has in his favour. */
  async refund({ customer, paymentMethod, currentShift, ...by }: Refund): Promise<void> {
    const { db } = this;
    const { id: customerId, tenantId } = customer;
    assertStore(tenantId);
    const amount = roundSoles(by.amount);
    const authorizer = await resolveAuthorization(db, {
      ...by,
      tenantId,
      action: "CASH_WITHDRAWAL",
      expected: { customerId, amount },
    });

    await db.transaction("rw", moneyBackTables, async () => {
      const { ledger } = await loadCustomerLedger(db, tenantId, customerId);
      const shift = await findOpenShift(db, tenantId, currentShift?.id);
      const inDrawer = cashInDrawer(paymentMethod, shift);
      checkRefund({ amount, favorBalance: ledger.favorBalance, inDrawer });
      await consumeApproval(db, by.authorization, authorizer);
      await bookCustomerPayment(db, {
        payment: {
          ...signedBy(by, authorizer),
          id: generateUuid(),
          tenantId,
          customerId,
          customerName: customer.name,
          amount: -amount,
          paymentMethod,
        },
        shift,
        cashNotes: "Devolución de saldo a favor",
        cashAuthorizedBy: authorizer?.name ?? by.actor.name,
      });
    });
  }
}

const moneyBackTables = [
  ...customerPaymentTables,
  ...approvalTables,
] as const satisfies readonly (keyof LocalDatabase)[];

/** What the drawer holds that pays; null where none has to. */
function cashInDrawer(
  paymentMethod: CustomerPayment["paymentMethod"],
  shift: CashShift | undefined,
): Soles | null {
  if (paymentMethod !== "CASH") return null;
  if (!shift) throw new Error(lacksDrawerText);
  return expectedCashOf(shift);
}

const signedBy = (
  { actor, reason }: Pick<MoneyBack, "actor" | "reason">,
  authorizer: Authorizer | null,
) => ({
  cashierId: actor.id,
  cashierName: actor.name,
  ...(reason.trim() && { notes: reason.trim() }),
  authorizedBy: authorizer?.name ?? actor.name,
  createdAt: new Date().toISOString(),
});
