/*
 * Works out how much of the money left on an order is still free, and takes in more of it. Reading
 * compares the payments tagged with the order to the credit sales its lines belong to. Recording
 * runs that same reading inside its own transaction, so the limit is checked right before the
 * payment and its event are written. Sums are done in cents, while stored payments hold soles.
 */
import { cashMovementTables } from "#cash/cashMovements";
import type { LocalDatabase } from "#core/db/localDatabase";
import {
  assertCents,
  type Cents,
  centsToSoles,
  formatCents,
  formatMoney,
  subtractCents,
  sumCents,
  toCents,
} from "#core/db/money/cents";
import type { CashShift } from "#core/db/records/cashShift";
import type { CustomerPayment } from "#core/db/records/customer";
import type { IsoTime } from "#core/db/records/ids";
import type { ServiceOrderId } from "#core/db/records/serviceOrder";
import type { Scope } from "#core/db/scopeRules";
import type { CustomerService } from "#customers/customerService";
import { loadCustomerCreditRecords, loadCustomerLedger } from "#customers/ledger/customerLedger";
import { saleCreditAmount } from "#customers/ledger/ledgerRules";
import { lineSaleIds } from "#pos/sales/chargedLineRules";
import {
  buildServiceOrderEvent,
  loadServiceLines,
  loadServiceOrder,
  type ServiceActor,
  serviceOrderTables,
} from "../orders/serviceOrderRecords";
import { isClosedServiceStatus } from "../orders/serviceStatusRules";
import { remainingForDepositCents } from "./serviceDepositRules";

// Money that a customer leaves before his device is ready. It pays what he later takes on credit.

export interface ServiceDeposits {
  /** The oldest first. */
  readonly payments: readonly CustomerPayment[];
  /** What no sale on credit has used up yet. */
  readonly unappliedCents: Cents;
  /** What the order was charged on credit beyond them. */
  readonly uncoveredCents: Cents;
}

export interface NewServiceDeposit {
  readonly amountCents: Cents;
  readonly method: CustomerPayment["paymentMethod"];
  readonly cashierName: string;
  readonly currentShift: CashShift | null;
}

/**
 * The Set drops names that the spread lists share. Whatever is read or written inside the
 * transaction of recordServiceDeposit has to be listed here, or the database refuses the access.
 */
export const depositTables = [
  ...new Set([...serviceOrderTables, ...cashMovementTables, "sales", "customerPayments"] as const),
] satisfies readonly (keyof LocalDatabase)[];

/**
 * With payments of S/ 50 and credit sales of S/ 30, 2000 cents are unapplied and 0 uncovered. With
 * credit sales of S/ 70 it is 0 and 2000. At most one of the two is above zero.
 */
export async function loadServiceDeposits(
  db: LocalDatabase,
  scope: Scope,
  orderId: ServiceOrderId,
): Promise<ServiceDeposits> {
  const { customerId } = await loadServiceOrder(db, scope, orderId);
  const ofCustomer = await loadCustomerCreditRecords(db, scope.tenantId, customerId);
  // The filter yields a new array, so sorting leaves the loaded records as they were. The cap
  // further down relies on this order, because it takes the first payment as the start of the
  // deposit.
  const payments = ofCustomer.payments
    .filter(({ serviceOrderId }) => serviceOrderId === orderId)
    .sort((a, b) => (a.createdAt < b.createdAt ? -1 : 1));
  const saleIds = new Set((await loadServiceLines(db, scope, orderId)).flatMap(lineSaleIds));
  const onCredit = ofCustomer.sales.filter((sale) => saleCreditAmount(sale) > 0);
  const here = onCredit.filter(({ id }) => saleIds.has(id));
  const paid = sumCents(payments.map(({ amount }) => toCents(amount)));
  const used = sumCents(here.map((sale) => toCents(saleCreditAmount(sale))));
  const unappliedCents = Math.max(0, subtractCents(paid, used));
  const deposits = {
    payments,
    unappliedCents,
    uncoveredCents: Math.max(0, subtractCents(used, paid)),
  };

  const [first] = payments;
  // Without a payment there is no date to compare with, and without unapplied money there is
  // nothing to cap.
  if (!first || unappliedCents === 0) return deposits;
  const isSince = ({ createdAt }: { createdAt: IsoTime }) => createdAt > first.createdAt;
  // A negative amount that voids no other payment is money handed back. Only what came after the
  // first deposit can have used it up.
  const wasGivenBack = ofCustomer.payments.some(
    (payment) => payment.amount < 0 && !payment.voidsPaymentId && isSince(payment),
  );
  const paidOther = onCredit.some((sale) => !saleIds.has(sale.id) && isSince(sale));
  if (!wasGivenBack && !paidOther) return deposits;
  // Nobody says for which order it was. Of what the customer left, no more is here than he has in his favour.
  const { ledger } = await loadCustomerLedger(db, scope.tenantId, customerId);
  // If 5000 cents look unapplied here but the ledger has only S/ 20 in favour, 2000 remain. The
  // minimum never raises the figure.
  return { ...deposits, unappliedCents: Math.min(unappliedCents, toCents(ledger.favorBalance)) };
}

export async function recordServiceDeposit(
  db: LocalDatabase,
  customers: Pick<CustomerService, "recordCustomerPayment">,
  scope: Scope,
  orderId: ServiceOrderId,
  { amountCents, method, cashierName, currentShift }: NewServiceDeposit,
  actor: ServiceActor,
): Promise<void> {
  if (assertCents(amountCents) <= 0) {
    throw new Error("El dinero a cuenta debe ser mayor a cero");
  }
  await db.transaction("rw", depositTables, async () => {
    const order = await loadServiceOrder(db, scope, orderId);
    if (isClosedServiceStatus(order.status)) {
      throw new Error("Una orden cerrada no recibe dinero a cuenta");
    }
    const { unappliedCents } = await loadServiceDeposits(db, scope, orderId);
    const lines = await loadServiceLines(db, scope, orderId);
    const remaining = remainingForDepositCents(lines, unappliedCents);
    // Caught before the comparison below, which would otherwise name a limit of zero instead of
    // telling the cashier to add lines first.
    if (remaining === 0) {
      throw new Error("No hay saldo por cobrar en la orden: agrega el presupuesto primero");
    }
    // Open lines of 8000 cents with 5000 unapplied leave 3000: a deposit of 3000 passes, one of
    // 3001 throws.
    if (amountCents > remaining) {
      throw new Error(
        `El dinero a cuenta no puede pasar lo que falta cobrar (${formatMoney(remaining)})`,
      );
    }
    // The serviceOrderId ties the payment to this order; loadServiceDeposits finds it by that
    // field alone.
    const payment = {
      tenantId: order.tenantId,
      customerId: order.customerId,
      customerName: order.customerName,
      amount: centsToSoles(amountCents),
      paymentMethod: method,
      cashierId: actor.actorId,
      cashierName,
      notes: `A cuenta de la orden ${order.number}`,
      serviceOrderId: order.id,
    };
    await customers.recordCustomerPayment(payment, currentShift);
    const payload = { amount: formatCents(amountCents), method };
    // Added within the same transaction as the payment, so a failure here doesn't leave a deposit
    // without its event.
    await db.serviceOrderEvents.add(buildServiceOrderEvent(order, "DEPOSIT", actor, payload));
  });
}
