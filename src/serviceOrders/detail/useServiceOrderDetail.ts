import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import type { Cents } from "#core/db/money/cents";
import type { CashMovement } from "#core/db/records/cashShift";
import type { UserId } from "#core/db/records/ids";
import type {
  ServiceOrder,
  ServiceOrderEvent,
  ServiceOrderId,
  ServiceOrderLine,
} from "#core/db/records/serviceOrder";
import type { Scope } from "#core/db/scopeRules";
import type { CustomerLedger } from "#customers/ledger/ledgerRules";
import { owedCents } from "../charge/serviceDepositRules";
import { approveStartedWork } from "../lines/serviceLineRules";
import { useStoredOrders } from "../useStoredOrders";

/** An order and all that its page says about it. */
export interface ServiceOrderDetailData {
  readonly order: ServiceOrder;
  readonly lines: readonly ServiceOrderLine[];
  /** The oldest first. */
  readonly events: readonly ServiceOrderEvent[];
  /** Money on account that no sale on credit has used up. */
  readonly unappliedCents: Cents;
  /** What the customer owes; null when it couldn't be worked out. */
  readonly creditLedger: CustomerLedger | null;
  /** Of that, what this order was charged on credit. */
  readonly owedCents: Cents;
  /** Of the order whose warranty this one uses. */
  readonly originNumber: string | null;
  readonly userNames: ReadonlyMap<UserId, string>;
  /** What the drawer paid for parts from outside, and got back. */
  readonly partMovements: readonly CashMovement[];
}

export function useServiceOrderDetail(orderId: ServiceOrderId) {
  const { storeId } = useSession();
  return useStoredOrders(
    () => loadDetail({ tenantId: storeId, storeId }, orderId),
    [storeId, orderId],
  );
}

async function loadDetail(scope: Scope, orderId: ServiceOrderId): Promise<ServiceOrderDetailData> {
  const { credit, serviceOrders, servicePartPayments, users } = serviceRegistry;
  const { tenantId } = scope;
  const [{ order, lines }, events, deposits, people, partMovements] = await Promise.all([
    serviceOrders.getOrder(scope, orderId),
    serviceOrders.getEvents(scope, orderId),
    serviceOrders.getDeposits(scope, orderId),
    orElse(users.getUsersByTenant(tenantId), []),
    orElse(servicePartPayments.listPartMovements(scope, orderId), []),
  ]);
  const { customerId, originOrderId } = order;
  const [creditLedger, origin] = await Promise.all([
    orElse(credit.getCustomerLedger(tenantId, customerId), null),
    originOrderId ? orElse(serviceOrders.getOrder(scope, originOrderId), null) : null,
  ]);
  return {
    order,
    lines: approveStartedWork(order, lines, events),
    events,
    unappliedCents: deposits.unappliedCents,
    creditLedger,
    // His payments cover the oldest debts first. What he paid for this order, he doesn't owe of it.
    owedCents: creditLedger
      ? Math.min(deposits.uncoveredCents, owedCents(lines, creditLedger.ledger))
      : 0,
    originNumber: origin?.order.number ?? null,
    userNames: new Map(people.map(({ id, name }) => [id, name])),
    partMovements,
  };
}

/** For what the page can do without. */
const orElse = <Value, Other>(reading: Promise<Value>, other: Other): Promise<Value | Other> =>
  reading.catch((cause: unknown) => {
    console.error("[servicio]", cause);
    return other;
  });
