/*
 * Records how a part bought outside for a service order was paid, and what became of the money
 * when the part is voided or cash left a drawer in vain. Each write runs in one transaction over
 * paymentTables, so the line, the cash movement and the order's event are stored together or not
 * at all. Cash has to pass requireOpenDrawerShift first; partCashMovement then builds the
 * movement, whose id links it to the purchase or refund on the line. The list methods only read.
 */
import type { Actor, Authorization } from "#access/approvals/approvalRules";
import {
  approvalTables,
  consumeApproval,
  resolveAuthorization,
} from "#access/approvals/authorization";
import { applyCashMovement, cashMovementTables } from "#cash/cashMovements";
import { closingTables, loadShiftTotals } from "#cash/shiftService";
import type { LocalDatabase } from "#core/db/localDatabase";
import {
  assertCents,
  type Cents,
  centsToSoles,
  formatCents,
  formatMoney,
  toCents,
} from "#core/db/money/cents";
import type { CashMovement, CashShift } from "#core/db/records/cashShift";
import type { IsoTime, SaleId, ShiftId, TenantId, UserId } from "#core/db/records/ids";
import type {
  PartPaidWith,
  ServiceLineId,
  ServiceOrder,
  ServiceOrderId,
  ServiceOrderLine,
} from "#core/db/records/serviceOrder";
import { assertScope, type Scope } from "#core/db/scopeRules";
import { generateUuid } from "#core/uuid";
import { lineSaleIds } from "#pos/sales/chargedLineRules";
import type { ServiceOrderWithLines } from "../charge/serviceCharge";
import { lineCostCents } from "../lines/partCostRules";
import { isLineActive, voidServiceLine } from "../lines/serviceLineRules";
import {
  buildServiceOrderEvent,
  loadServiceLine,
  loadServiceLines,
  loadServiceOrder,
  type ServiceActor,
  serviceOrderTables,
} from "../orders/serviceOrderRecords";
import { isClosedServiceStatus, isNotCancelledOrAbandoned } from "../orders/serviceStatusRules";
import { isPaidFromDrawer, payPendingPart, refundPartPurchase } from "./partPurchaseRules";
import { type StrayPartPayment, strayPartPayments } from "./strayPaymentRules";

/** The drawer that pays, or gets its money back. */
export interface DrawerContext {
  readonly shift: CashShift | null;
  readonly cashierId: UserId;
  readonly cashierName: string;
  readonly cashierRole: Actor["role"];
  /**
   * Read only for a payment out of the drawer; money that comes back asks for no approval.
   */
  readonly authorization?: Authorization | undefined;
}

/**
 * Apart from the drawer's authorization: this id ends up in the PART_PAYMENT event, while the cash
 * movement carries the name of whoever allowed the withdrawal.
 */
export interface PartPayer extends ServiceActor {
  /** The manager who agreed to more than the budget holds. */
  readonly authorizedBy?: UserId | undefined;
}

export interface PartPayment {
  readonly paidWith: PartPaidWith;
  /** What it cost in the end; the line's cost when it is missing. */
  readonly amountCents?: Cents | undefined;
  /** Of a payment from the drawer. */
  readonly cash?: DrawerContext | undefined;
}

export interface PartRefundAnswer {
  readonly by: UserId;
  readonly at: IsoTime;
  /** The money came back into the drawer. */
  readonly recovered: boolean;
  readonly cash?: DrawerContext | undefined;
}

export interface PaidPartVoid extends PartRefundAnswer {
  readonly reason?: string | undefined;
  readonly authorizedBy?: UserId | undefined;
}

/**
 * Dexie throws when a transaction touches a table it wasn't opened with, so the tables of the
 * helpers called inside are named too, such as closingTables for the shift totals. The Set keeps a
 * name once where the lists overlap.
 */
const paymentTables = [
  ...new Set([
    ...serviceOrderTables,
    ...cashMovementTables,
    ...approvalTables,
    ...closingTables,
  ] as const),
] satisfies readonly (keyof LocalDatabase)[];

/** Parts from the shop down the street, and the money that pays them. */
export class ServicePartPaymentService {
  constructor(private readonly db: LocalDatabase) {}

  /**
   * Without the drawer one transaction is enough. With it there are three stages: read the line to
   * learn the amount, have that amount authorized, then read the line again and write.
   */
  async payOutsidePart(
    scope: Scope,
    lineId: ServiceLineId,
    { paidWith, amountCents, cash }: PartPayment,
    actor: PartPayer,
  ): Promise<ServiceOrderWithLines> {
    const { db } = this;
    assertScope(scope);
    if (paidWith !== "CASH_DRAWER") {
      return db.transaction("rw", paymentTables, async () => {
        const { line, order } = await this.payablePart(scope, lineId);
        const amount = assertCents(amountCents ?? lineCostCents(line));
        const payer = { by: actor.actorId, at: actor.now };
        return this.storePaid(
          scope,
          order,
          payPendingPart(line, paidWith, payer, undefined, amount),
          actor,
        );
      });
    }

    const drawer = requireOpenDrawerShift(cash, scope.tenantId);
    const { id, name, role } = cashierOf(drawer);
    const before = await db.transaction("r", serviceOrderTables, async () =>
      loadServiceLine(db, scope, lineId),
    );
    // Kept to the end. Worked out again from the later read, a cost that changed meanwhile could
    // take out more than was authorized. An amount of 0 stays 0, as `??` only replaces a missing
    // one.
    const amount = assertCents(amountCents ?? lineCostCents(before));
    // The approval is checked against this shift and this amount in soles, so 4550 cents are
    // passed as 45.50. The one who withdraws is the cashier, who may differ from the `actor`
    // recording the payment.
    const authorizer = await resolveAuthorization(db, {
      tenantId: scope.tenantId,
      action: "CASH_WITHDRAWAL",
      actor: { id, name, role },
      authorization: drawer.authorization,
      expected: { shiftId: drawer.shift.id, amount: centsToSoles(amount) },
    });
    return db.transaction("rw", paymentTables, async () => {
      const { line, order } = await this.payablePart(scope, lineId);
      // Building the movement writes nothing. It comes first because payPendingPart takes its id.
      // Without an authorizer it bears the cashier's own name.
      const movement = partCashMovement(order, line, drawer, {
        type: "OUT",
        amount,
        authorizedBy: authorizer?.name ?? name,
        at: actor.now,
      });
      const payer = { by: actor.actorId, at: actor.now };
      const paid = payPendingPart(line, paidWith, payer, movement.id, amount);
      // Has to come before applyCashMovement, while the expected cash doesn't yet count this
      // payment.
      await this.assertDrawerHolds(drawer.shift, amount);
      // In the same transaction as the payment, so a later write that fails doesn't use up the
      // approval.
      await consumeApproval(db, drawer.authorization, authorizer);
      await applyCashMovement(db, movement);
      return this.storePaid(scope, order, paid, actor);
    });
  }

  /**
   * Called inside the caller's write transaction, so the status checked here can't change before
   * the payment is stored. Voiding goes by another rule, isClosedServiceStatus.
   */
  private async payablePart(scope: Scope, lineId: ServiceLineId) {
    const line = await loadServiceLine(this.db, scope, lineId);
    const order = await loadServiceOrder(this.db, scope, line.orderId);
    if (!isNotCancelledOrAbandoned(order.status)) {
      throw new Error("Una orden anulada o abandonada no se cambia");
    }
    return { line, order };
  }

  /**
   * Compares in cents with what the shift should hold by its records. With 50.00 expected, 5000
   * cents pass and 5001 throw. A shift that isn't found counts as 0, so an amount above 0 is
   * refused.
   */
  private async assertDrawerHolds({ id }: CashShift, amount: Cents): Promise<void> {
    const shift = await this.db.cashShifts.get(id);
    const expected = shift ? toCents((await loadShiftTotals(this.db, shift)).expectedCash) : 0;
    if (amount > expected) {
      throw new Error(`No hay tanto efectivo en la caja: hay ${formatMoney(expected)}`);
    }
  }

  /**
   * The last step of both ways to pay, to be called inside their transaction. The lines are read
   * after the put, so the result holds the paid line; `order` goes back as it was loaded.
   */
  private async storePaid(
    scope: Scope,
    order: ServiceOrder,
    line: ServiceOrderLine,
    actor: PartPayer,
  ): Promise<ServiceOrderWithLines> {
    const { db } = this;
    await db.serviceOrderLines.put(line);
    const payload = {
      line: line.id,
      paidWith: line.partPurchase?.paidWith,
      amount: formatCents(line.partPurchase?.amountCents ?? 0),
      ...(actor.authorizedBy && { authorizedBy: actor.authorizedBy }),
    };
    await db.serviceOrderEvents.add(buildServiceOrderEvent(order, "PART_PAYMENT", actor, payload));
    return { order, lines: await loadServiceLines(db, scope, order.id) };
  }

  /** Voids a part that the drawer paid, and says what became of the money. */
  async voidPaidOutsidePart(
    scope: Scope,
    lineId: ServiceLineId,
    { by, at, reason, authorizedBy, recovered, cash }: PaidPartVoid,
  ): Promise<ServiceOrderWithLines> {
    const { db } = this;
    assertScope(scope);
    // Money that didn't come back needs no open shift, so such a part can be voided on a device
    // without a drawer.
    const drawer = recovered ? requireOpenDrawerShift(cash, scope.tenantId) : undefined;
    return db.transaction("rw", paymentTables, async () => {
      const line = await loadServiceLine(db, scope, lineId);
      const order = await loadServiceOrder(db, scope, line.orderId);
      if (isClosedServiceStatus(order.status)) throw new Error("Una orden cerrada no se cambia");
      if (!isPaidFromDrawer(line)) throw new Error("Este repuesto no se pagó con la caja");
      const amount = line.partPurchase?.amountCents ?? 0;
      // Undefined when the money is lost: the drawer stays as it is, and only the line and the
      // events tell of it.
      const movement =
        drawer &&
        partCashMovement(order, line, drawer, {
          type: "IN",
          amount,
          authorizedBy: drawer.cashierName,
          at,
        });
      // The refund is set on the line before it is voided, and a single put stores both. A void
      // line with a drawer payment and no refund could turn up in strayPartPayments as VOIDED.
      const refunded = refundPartPurchase(line, recovered, { by, at }, movement?.id);
      await db.serviceOrderLines.put(voidServiceLine(refunded, { by, at, reason }));
      if (movement) await applyCashMovement(db, movement);
      const actor = { actorId: by, now: at };
      const voided = { voided: line.id, ...(authorizedBy && { authorizedBy }) };
      const refund = { line: line.id, recovered, amount: formatCents(amount) };
      await db.serviceOrderEvents.bulkAdd([
        buildServiceOrderEvent(order, "LINE", actor, voided),
        buildServiceOrderEvent(order, "PART_PAYMENT", actor, refund),
      ]);
      return { order, lines: await loadServiceLines(db, scope, order.id) };
    });
  }

  /** Says what became of cash that left a drawer in vain. */
  async settleStrayPayment(
    scope: Scope,
    { kind, line: { id: lineId, orderId } }: StrayPartPayment,
    { by, at, recovered, cash }: PartRefundAnswer,
  ): Promise<void> {
    const { db } = this;
    assertScope(scope);
    const drawer = recovered ? requireOpenDrawerShift(cash, scope.tenantId) : undefined;
    await db.transaction("rw", paymentTables, async () => {
      const order = await loadServiceOrder(db, scope, orderId);
      const lines = await loadServiceLines(db, scope, orderId);
      const movements = await this.listPartMovements(scope, orderId);
      // The payment handed in may be out of date, so only its kind and line id are used, and the
      // amount comes from this fresh result. Whoever answers after it was settled finds no match
      // and gets the error.
      const payment = strayPartPayments(order, lines, movements).find(
        (stray) => stray.kind === kind && stray.line.id === lineId,
      );
      if (!payment) throw new Error("Ese dinero ya quedó registrado");
      const { line, amountCents: amount } = payment;
      const movement =
        drawer &&
        partCashMovement(order, line, drawer, {
          type: "IN",
          amount,
          authorizedBy: drawer.cashierName,
          at,
        });
      // A DOUBLE leaves the line alone, since its purchase stands for the payment that counts.
      // There the IN movement settles it: a surplus of 3000 cents less 3000 returned is 0, which
      // is no longer listed.
      if (kind === "VOIDED") {
        // Its time stays: by that the latest of several corrections is found.
        const { partPurchase } = refundPartPurchase(line, recovered, { by, at }, movement?.id);
        await db.serviceOrderLines.update(line.id, { partPurchase });
      }
      if (movement) await applyCashMovement(db, movement);
      const refund = { line: line.id, recovered, amount: formatCents(amount) };
      const actor = { actorId: by, now: at };
      await db.serviceOrderEvents.add(buildServiceOrderEvent(order, "PART_PAYMENT", actor, refund));
    });
  }

  async listPartMovements(scope: Scope, orderId: ServiceOrderId): Promise<CashMovement[]> {
    // Movements of both directions, because strayPartPayments subtracts what came in from what
    // went out.
    const movements = await this.db.cashMovements.where("serviceOrderId").equals(orderId).toArray();
    return movements.filter(({ tenantId }) => tenantId === scope.tenantId);
  }

  /** The parts from outside that a sale charged, with what they cost. */
  async listPartsBySale(tenantId: TenantId, saleId: SaleId): Promise<ServiceOrderLine[]> {
    const { serviceOrderLines } = this.db;
    // A line can be charged by more sales than the one in saleId, so extraSaleIds is searched as
    // well. A hit counts only if lineSaleIds names the sale too.
    const [charged, doubled] = await Promise.all([
      serviceOrderLines.where("saleId").equals(saleId).toArray(),
      serviceOrderLines.where("extraSaleIds").equals(saleId).toArray(),
    ]);
    return [...charged, ...doubled].filter(
      (line) =>
        line.tenantId === tenantId &&
        line.kind === "OUTSIDE_PART" &&
        lineSaleIds(line).includes(saleId),
    );
  }

  /** Parts that were paid by phone while a shift was open. */
  async listShiftDigitalParts(
    tenantId: TenantId,
    from: IsoTime,
    to: IsoTime | null,
  ): Promise<ServiceOrderLine[]> {
    const paid = await this.db.serviceOrderLines
      .where("partPurchase.paidAt")
      .between(from, to ?? "\uffff", true, true)
      .toArray();
    return paid.filter(
      (line) =>
        line.tenantId === tenantId &&
        isLineActive(line) &&
        line.partPurchase?.paidWith === "DIGITAL",
    );
  }

  /** The oldest first. */
  async listShiftPartMovements(tenantId: TenantId, shiftId: ShiftId): Promise<CashMovement[]> {
    // Refunds are listed along with payments, as both carry the same reason. The text compared
    // below must stay the one that partCashMovement writes.
    const movements = await this.db.cashMovements
      .where("shiftId")
      .equals(shiftId)
      .sortBy("createdAt");
    return movements.filter(
      (movement) => movement.tenantId === tenantId && movement.reason === "REPUESTO_SERVICIO",
    );
  }
}

type OpenDrawer = DrawerContext & { readonly shift: CashShift };

/**
 * Gives the drawer back with a shift that its type knows isn't null. A missing drawer, a null
 * shift and one that isn't open all end in the same error.
 */
function requireOpenDrawerShift(cash: DrawerContext | undefined, tenantId: TenantId): OpenDrawer {
  const { shift } = cash ?? {};
  if (!cash || shift?.status !== "OPEN") {
    throw new Error("Abre la caja en este equipo para usar el efectivo del cajón");
  }
  if (shift.tenantId !== tenantId) throw new Error("El turno abierto es de otro negocio");
  return { ...cash, shift };
}

const cashierOf = ({ cashierId, cashierName, cashierRole }: DrawerContext): Actor => ({
  id: cashierId,
  name: cashierName,
  role: cashierRole,
});

interface PartMoney {
  readonly type: CashMovement["type"];
  readonly amount: Cents;
  readonly authorizedBy: string;
  readonly at: IsoTime;
}

/**
 * The amount isn't negated for money going out; `type` alone gives the direction.
 * listPartMovements finds the movement by serviceOrderId, and strayPartPayments matches it to a
 * part by serviceLineId.
 */
function partCashMovement(
  order: ServiceOrder,
  line: ServiceOrderLine,
  { shift, cashierId, cashierName }: OpenDrawer,
  { type, amount, authorizedBy, at }: PartMoney,
): CashMovement {
  const what = type === "OUT" ? "Repuesto" : "Devolución de repuesto";
  return {
    id: generateUuid(),
    tenantId: order.tenantId,
    shiftId: shift.id,
    cashierId,
    cashierName,
    type,
    amount: centsToSoles(amount),
    reason: "REPUESTO_SERVICIO",
    notes: `${what} orden ${order.number}: ${line.description}`,
    authorizedBy,
    createdAt: at,
    serviceOrderId: order.id,
    serviceLineId: line.id,
  };
}
