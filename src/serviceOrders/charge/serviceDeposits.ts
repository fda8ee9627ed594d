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
import type { ServiceOrderId } from "#core/db/records/serviceOrder";
import type { Scope } from "#core/db/scopeRules";
import type { CustomerService } from "#customers/customerService";
import { loadCustomerLedger } from "#customers/ledger/customerLedger";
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
}

export interface NewServiceDeposit {
  readonly amountCents: Cents;
  readonly method: CustomerPayment["paymentMethod"];
  readonly cashierName: string;
  readonly currentShift: CashShift | null;
}

export const depositTables = [
  ...new Set([...serviceOrderTables, ...cashMovementTables, "sales", "customerPayments"] as const),
] satisfies readonly (keyof LocalDatabase)[];

export async function loadServiceDeposits(
  db: LocalDatabase,
  scope: Scope,
  orderId: ServiceOrderId,
): Promise<ServiceDeposits> {
  const { customerId } = await loadServiceOrder(db, scope, orderId);
  const ofCustomer = await db.customerPayments.where("customerId").equals(customerId).toArray();
  const payments = ofCustomer
    .filter((payment) => payment.tenantId === scope.tenantId && payment.serviceOrderId === orderId)
    .sort((a, b) => (a.createdAt < b.createdAt ? -1 : 1));
  const [first] = payments;
  if (!first) return { payments, unappliedCents: 0 };

  const saleIds = [
    ...new Set((await loadServiceLines(db, scope, orderId)).flatMap((line) => lineSaleIds(line))),
  ];
  const onCredit = (await db.sales.bulkGet(saleIds)).filter(
    (sale) =>
      sale?.tenantId === scope.tenantId &&
      sale.paymentMethod === "CREDIT" &&
      sale.status === "COMPLETED",
  );
  const paid = sumCents(payments.map(({ amount }) => toCents(amount)));
  const used = sumCents(onCredit.map((sale) => toCents(sale?.totalAmount ?? 0)));
  const unapplied = Math.max(0, subtractCents(paid, used));
  const wasGivenBack = ofCustomer.some(
    ({ amount, voidsPaymentId, createdAt }) =>
      amount < 0 && !voidsPaymentId && createdAt > first.createdAt,
  );
  if (!wasGivenBack) return { payments, unappliedCents: unapplied };
  // Nobody says for which order it was. Of what the customer left, no more is here than he has in his favour.
  const { ledger } = await loadCustomerLedger(db, scope.tenantId, customerId);
  return { payments, unappliedCents: Math.min(unapplied, toCents(ledger.favorBalance)) };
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
    if (remaining === 0) {
      throw new Error("No hay saldo por cobrar en la orden: agrega el presupuesto primero");
    }
    if (amountCents > remaining) {
      throw new Error(
        `El dinero a cuenta no puede pasar lo que falta cobrar (${formatMoney(remaining)})`,
      );
    }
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
    await db.serviceOrderEvents.add(buildServiceOrderEvent(order, "DEPOSIT", actor, payload));
  });
}
