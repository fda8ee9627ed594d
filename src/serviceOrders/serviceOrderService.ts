/*
 * Takes repair orders through intake, line changes, status steps, deposits, charging and closing,
 * and stores the result in a local database. A change usually follows one path: open a write
 * transaction, load the order for the scope, let the imported rule functions work out the new
 * records, store them and add an event. An error anywhere on that path undoes the whole step, so
 * an order and its history stay in agreement. Closing goes through deliver, cancel or abandon,
 * because the general status change refuses closed statuses. Charging runs the sale through a
 * callback, which differs when the customer buys on credit.
 */
import type { Actor, Authorization } from "#access/approvals/approvalRules";
import type { TimeSpan } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import { centsToSoles } from "#core/db/money/cents";
import type { DeviceId, IsoTime, SaleId, UserId } from "#core/db/records/ids";
import type {
  ServiceAccessory,
  ServiceEventKind,
  ServiceLineId,
  ServiceOrder,
  ServiceOrderEvent,
  ServiceOrderId,
  ServiceOrderLine,
  ServiceStatus,
} from "#core/db/records/serviceOrder";
import { assertScope, isInScope, type Scope } from "#core/db/scopeRules";
import { generateUuid } from "#core/uuid";
import { creditSaleTransaction } from "#customers/credit/creditSaleTransaction";
import type { CreditService } from "#customers/credit/creditService";
import type { CustomerService } from "#customers/customerService";
import type { SalesService } from "#pos/sales/salesService";
import { consumeFreeParts, deliveryTables } from "./charge/deliveredParts";
import {
  chargeServiceLines,
  type ServiceCharge,
  type ServiceOrderWithLines,
} from "./charge/serviceCharge";
import {
  depositTables,
  loadServiceDeposits,
  type NewServiceDeposit,
  recordServiceDeposit,
  type ServiceDeposits,
} from "./charge/serviceDeposits";
import {
  type LineDiscounts,
  planServiceLineDiscounts,
  replaceServiceLine,
} from "./lines/serviceLineChangeRules";
import {
  canCancelOrder,
  isLineActive,
  isVoidedBill,
  newServiceLines,
  type ServiceLineInput,
  serviceOrderTotals,
  voidServiceLine,
} from "./lines/serviceLineRules";
import { followCustomer } from "./orders/orderCustomer";
import { deliveredOrder, isAbandonDue, isWarrantyActive } from "./orders/serviceDateRules";
import {
  assertCustomerInBusiness,
  buildServiceOrderEvent,
  loadLinesOfOrders,
  loadServiceLine,
  loadServiceLines,
  loadServiceOrder,
  newServiceOrderNumber,
  type ServiceActor,
  serviceOrderTables,
} from "./orders/serviceOrderRecords";
import {
  applyServiceOrderEdit,
  buildServiceOrder,
  type NewServiceOrder,
  reviewLineDescription,
  type ServiceIntake,
  type ServiceOrderChanges,
  serviceNumberPrefix,
} from "./orders/serviceOrderRules";
import type { ServiceSettings } from "./orders/serviceSettingsRules";
import {
  changeServiceStatus,
  isClosedServiceStatus,
  isReadyServiceStatus,
} from "./orders/serviceStatusRules";
import { isPaidFromDrawer } from "./outsideParts/partPurchaseRules";
import { loadSummaryRecords, type SummaryRecords } from "./summary/summaryRecords";
import type { UnlockKeys } from "./unlock/unlockKeys";
import type { UnlockSecret } from "./unlock/unlockSecretRules";

/** Somebody whose step a supervisor may have allowed. */
export interface SupervisedActor extends ServiceActor {
  /**
   * Trimmed before use; cancel refuses a blank one, while deliver and abandon simply leave it out
   * of the event.
   */
  readonly reason?: string | undefined;
  /**
   * Whoever allowed the step. It is copied into the event, and setUnlock demands it before a code
   * may be removed.
   */
  readonly authorizedBy?: UserId | undefined;
}

/**
 * Here `by` and `at` serve twice: they mark the voided line and become the actor and time of the
 * event.
 */
export interface SupervisedVoid {
  readonly by: UserId;
  readonly at: IsoTime;
  readonly reason?: string | undefined;
  readonly authorizedBy?: UserId | undefined;
}

/**
 * Its presence on a charge is what selects the credit path in chargeToSale. Both fields are passed
 * on to the credit check that runs before the sale.
 */
export interface CreditCharge {
  readonly actor: Actor;
  readonly authorization?: Authorization | undefined;
}

/** A repaired device that comes back within its warranty. */
export interface WarrantyReentry {
  /**
   * The id of the new order, not of the one under warranty, which reenterWarranty takes
   * separately.
   */
  readonly id: ServiceOrderId;
  readonly accessories: readonly ServiceAccessory[];
  readonly accessoriesNote?: string | undefined;
  readonly intakeNote?: string | undefined;
  readonly reportedFault: string;
  readonly technicianName: string;
  readonly receivedBy: UserId;
  readonly deviceId: DeviceId;
  readonly now: IsoTime;
}

/**
 * Outcome of an intake that can succeed in part: the order is stored even when its budget lines
 * were refused.
 */
export interface CreatedOrder {
  readonly order: ServiceOrder;
  /** Why it has no budget although one was given. */
  readonly budgetProblem: unknown;
}

/** Devices that customers leave for repair, from the moment they come in until they are handed over and paid. */
export class ServiceOrderService {
  constructor(
    private readonly db: LocalDatabase,
    private readonly sales: Pick<SalesService, "processSaleTransaction">,
    private readonly credit: Pick<CreditService, "prepareCreditSale">,
    private readonly customers: Pick<CustomerService, "addCustomer" | "recordCustomerPayment">,
    /** Which register of the store this is; nothing for a manager's phone or computer. */
    private readonly readSlot: () => number | null | undefined,
    private readonly unlockKeys: Pick<UnlockKeys, "seal" | "open">,
  ) {}

  /** The newest first. */
  async listOrders(scope: Scope, statuses?: readonly ServiceStatus[]): Promise<ServiceOrder[]> {
    // Each status comes back as a list of its own, so the joined result has to be sorted again by
    // time of receipt.
    const found = await Promise.all(this.ordersIn(scope, statuses).map((some) => some.toArray()));
    return found.flat().sort((a, b) => (a.receivedAt > b.receivedAt ? -1 : 1));
  }

  /**
   * Adds up one count per status without loading the orders. An empty list of statuses counts the
   * whole store, as it does in listOrders.
   */
  async countOrders(scope: Scope, statuses: readonly ServiceStatus[]): Promise<number> {
    const counts = await Promise.all(this.ordersIn(scope, statuses).map((some) => some.count()));
    return counts.reduce((sum, count) => sum + count, 0);
  }

  /** Each status by itself: the browser reads thousands of orders at once only when it looks for one value. */
  private ordersIn(scope: Scope, statuses: readonly ServiceStatus[] = []) {
    // Returns queries that have not run yet, so the caller chooses between reading and counting.
    // Two statuses give two queries, and no status gives a single one over the store. A status
    // passed twice would bring its orders twice, so the list must hold distinct values.
    assertScope(scope);
    const { tenantId, storeId } = scope;
    const { serviceOrders } = this.db;
    return statuses.length > 0
      ? statuses.map((status) =>
          serviceOrders.where("[tenantId+storeId+status]").equals([tenantId, storeId, status]),
        )
      : [serviceOrders.where("[tenantId+storeId]").equals([tenantId, storeId])];
  }

  /** Of these orders, as every device must see them. */
  listLines(scope: Scope, orderIds: readonly ServiceOrderId[]): Promise<ServiceOrderLine[]> {
    return this.read(async () => loadLinesOfOrders(this.db, scope, orderIds));
  }

  /** What a summary counts: today's work, and what these sales paid in that time. */
  getSummaryRecords(
    scope: Scope,
    span: TimeSpan,
    saleIds: readonly SaleId[],
  ): Promise<SummaryRecords> {
    return this.read(async () => loadSummaryRecords(this.db, scope, span, saleIds));
  }

  getOrder(scope: Scope, orderId: ServiceOrderId): Promise<ServiceOrderWithLines> {
    return this.read(async () => this.withLines(scope, await this.load(scope, orderId)));
  }

  getEvents(scope: Scope, orderId: ServiceOrderId): Promise<ServiceOrderEvent[]> {
    return this.read(async () => {
      // The loaded order is not used. The call is here so that a failure to load it for this scope
      // stops the method before any event is read.
      await this.load(scope, orderId);
      const events = await this.db.serviceOrderEvents.where("orderId").equals(orderId).sortBy("at");
      // The query looks only at the order id, which says nothing about tenant or store, so the
      // scope is applied to the events afterwards.
      return events.filter((event) => isInScope(event, scope));
    });
  }

  /** Its number is given here, and the code of the device sealed. A refused budget keeps no device out. */
  async createOrder(input: NewServiceOrder): Promise<CreatedOrder> {
    const { unlock, newCustomer, budget = [], ...intake } = input;
    assertScope(intake);
    const { tenantId, id: orderId } = intake;
    // Sealing is awaited before the transaction opens, so the transaction is not held up by it.
    // The tenant and order ids go in with the code, and revealUnlock passes the same two to open
    // it.
    const sealed = unlock && (await this.unlockKeys.seal(unlock, { tenantId, orderId }));
    return this.write(async () => {
      // A new customer is stored first, because addOrder checks the customer of the order against
      // the business. Both writes share the transaction, so a failed intake leaves no customer
      // behind.
      if (newCustomer) await this.customers.addCustomer(newCustomer);
      const order = await this.addOrder({ ...intake, unlock: sealed }, {});
      return { order, budgetProblem: await this.addBudget(order, budget) };
    });
  }

  /**
   * Returns the reason a budget was refused instead of throwing it, since an error thrown here
   * would undo the order just added. Undefined means that the lines were stored or that there were
   * none.
   */
  private async addBudget(order: ServiceOrder, budget: readonly ServiceLineInput[]) {
    if (budget.length === 0) return undefined;
    let lines: ServiceOrderLine[];
    try {
      // Only building the lines is inside the try. A failure while storing them still rejects and
      // rolls back the whole intake.
      lines = newServiceLines(order, budget);
    } catch (cause) {
      return cause;
    }
    await this.db.serviceOrderLines.bulkAdd(lines);
    // The budget counts as the work of whoever received the device, at the moment of receipt.
    const actor = { actorId: order.receivedBy, now: order.receivedAt };
    await this.note(order, "LINE", actor, { added: lines.length });
    return undefined;
  }

  /**
   * Shared by a normal intake and a warranty re-entry. It opens no transaction, so it must be
   * called inside one; that way the number, the order and its CREATED event are saved together.
   */
  private async addOrder(
    intake: Omit<ServiceIntake, "number">,
    payload: ServiceOrderEvent["payload"],
  ): Promise<ServiceOrder> {
    const { tenantId, customerId, receivedBy: actorId, deviceId, now } = intake;
    await assertCustomerInBusiness(this.db, tenantId, customerId);
    // The register slot is read again for each order, so a change of slot shows in the next
    // number.
    const prefix = serviceNumberPrefix(this.readSlot(), deviceId);
    const number = await newServiceOrderNumber(this.db, tenantId, prefix);
    const order = buildServiceOrder({ ...intake, number });
    await this.db.serviceOrders.add(order);
    // The payload adds to the number: a plain intake notes only `number`, a warranty re-entry
    // notes `number` and `originNumber`.
    await this.note(order, "CREATED", { actorId, now }, { number, ...payload });
    return order;
  }

  async editOrder(
    scope: Scope,
    orderId: ServiceOrderId,
    changes: ServiceOrderChanges,
    actor: ServiceActor,
  ): Promise<ServiceOrder> {
    return this.write(async () => {
      const before = await this.load(scope, orderId);
      const edited = applyServiceOrderEdit(before, changes, actor.now);
      // Takes the order before and after the edit, and may touch the database, so it belongs in
      // this transaction. What it returns is the version to store, not `edited`.
      const order = await followCustomer(this.db, before, edited, actor.now);
      await this.db.serviceOrders.put(order);
      // Notes which fields were sent, not their values: changes with the keys a and b are noted as
      // "a,b". A key counts even if its value is the same as before.
      await this.note(order, "EDIT", actor, { fields: Object.keys(changes).join(",") });
      return order;
    });
  }

  /** Null removes the code of the device, which a manager has to allow. */
  async setUnlock(
    scope: Scope,
    orderId: ServiceOrderId,
    secret: UnlockSecret | null,
    actor: SupervisedActor,
  ): Promise<ServiceOrder> {
    assertScope(scope);
    const { now, authorizedBy } = actor;
    // An authorizer made only of spaces counts as none. Storing a new code needs no authorization.
    if (!secret && !authorizedBy?.trim()) {
      throw new Error("Quitar el desbloqueo pide la contraseña del encargado");
    }
    const { tenantId } = scope;
    const sealed = secret && (await this.unlockKeys.seal(secret, { tenantId, orderId }));
    return this.write(async () => {
      // The old code is taken out first and a new one put in only if there is one, so passing null
      // leaves the order without the field rather than with an empty value.
      const { unlock: _before, ...rest } = await this.load(scope, orderId);
      if (isClosedServiceStatus(rest.status)) {
        throw new Error("Una orden cerrada no guarda desbloqueo");
      }
      const order: ServiceOrder = {
        ...rest,
        ...(sealed && { unlock: sealed }),
        unlockAt: now,
        updatedAt: now,
      };
      await this.db.serviceOrders.put(order);
      // A new code is noted with `cleared: false`, a removal with `cleared: true` and who allowed
      // it. The code itself does not enter the payload.
      await this.note(order, "EDIT", actor, {
        fields: "unlock",
        cleared: !sealed,
        ...(!sealed && { authorizedBy }),
      });
      return order;
    });
  }

  /** Whoever looks at the code of a device is noted. */
  async revealUnlock(
    scope: Scope,
    orderId: ServiceOrderId,
    actor: ServiceActor,
  ): Promise<UnlockSecret | null> {
    // Reading, opening and noting are three separate steps, so no transaction stays open while the
    // code is being opened.
    const { unlock, tenantId } = await this.read(async () => this.load(scope, orderId));
    if (!unlock) return null;
    const secret = await this.unlockKeys.open(unlock, { tenantId, orderId });
    // The view is noted before the code is returned: if the event cannot be saved, the caller gets
    // an error and not the code. An order without a code returns null earlier and leaves no event.
    await this.addEvent(scope, orderId, "UNLOCK_VIEW", {}, actor);
    return secret;
  }

  async changeStatus(
    scope: Scope,
    orderId: ServiceOrderId,
    status: ServiceStatus,
    actor: ServiceActor,
  ): Promise<ServiceOrder> {
    return this.write(async () => {
      const before = await this.load(scope, orderId);
      // Closing an order has checks and side effects that this method lacks, such as voiding lines
      // or consuming parts, so a closed target status is turned away here.
      if (isClosedServiceStatus(status)) {
        throw new Error("Entregar, anular y abandonar tienen su propio paso");
      }
      const order = changeServiceStatus(before, status, actor.now);
      await this.db.serviceOrders.put(order);
      await this.note(order, "STATUS", actor, { from: before.status, to: status });
      return order;
    });
  }

  /**
   * Adds the lines in one go, so one bad input stops them all. The event takes its actor and time
   * from the first input; callers should therefore send lines of one person and moment together.
   */
  async addLines(
    scope: Scope,
    orderId: ServiceOrderId,
    inputs: readonly ServiceLineInput[],
  ): Promise<ServiceOrderWithLines> {
    const [first] = inputs;
    if (!first) throw new Error("No hay lineas que agregar");
    return this.write(async () => {
      const order = await this.load(scope, orderId);
      await this.db.serviceOrderLines.bulkAdd(newServiceLines(order, inputs));
      const actor = { actorId: first.createdBy, now: first.now };
      return this.afterLines(scope, order, actor, { added: inputs.length });
    });
  }

  async replaceLine(
    scope: Scope,
    lineId: ServiceLineId,
    input: ServiceLineInput,
    reason?: string,
    authorizedBy?: UserId,
  ): Promise<ServiceOrderWithLines> {
    return this.write(async () => {
      const before = await loadServiceLine(this.db, scope, lineId);
      const order = await this.load(scope, before.orderId);
      const { voided, line } = replaceServiceLine(order, before, input, reason);
      // A line is not overwritten with its new values: the old one stays on record as voided and
      // the new one is stored beside it, both in the same write.
      await this.db.serviceOrderLines.bulkPut([voided, line]);
      const actor = { actorId: input.createdBy, now: input.now };
      // The event points to the id of the old line, the one that was voided.
      const payload = { replaced: lineId, ...(authorizedBy && { authorizedBy }) };
      return this.afterLines(scope, order, actor, payload);
    });
  }

  async voidLine(
    scope: Scope,
    lineId: ServiceLineId,
    { by, at, reason, authorizedBy }: SupervisedVoid,
  ): Promise<ServiceOrderWithLines> {
    return this.write(async () => {
      const line = await loadServiceLine(this.db, scope, lineId);
      const order = await this.load(scope, line.orderId);
      if (isClosedServiceStatus(order.status)) throw new Error("Una orden cerrada no se cambia");
      // A part paid from the drawer raises the question of whether that money came back, which
      // this method has no way to record, so it stops instead of voiding the line.
      if (isPaidFromDrawer(line)) {
        throw new Error("Indica si te devolvieron el dinero del repuesto");
      }
      await this.db.serviceOrderLines.put(voidServiceLine(line, { by, at, reason }));
      const payload = { voided: lineId, ...(authorizedBy && { authorizedBy }) };
      return this.afterLines(scope, order, { actorId: by, now: at }, payload);
    });
  }

  async discountLines(
    scope: Scope,
    orderId: ServiceOrderId,
    discounts: LineDiscounts,
    actor: SupervisedActor & { readonly deviceId: DeviceId },
  ): Promise<ServiceOrderWithLines> {
    return this.write(async () => {
      const order = await this.load(scope, orderId);
      const lines = await loadServiceLines(this.db, scope, orderId);
      // The rules receive all lines of the order and return pairs of a voided line and its
      // discounted successor. Two discounted lines mean four stored rows, while the event says
      // `discounted: 2`.
      const planned = planServiceLineDiscounts(order, lines, discounts, actor, generateUuid);
      await this.db.serviceOrderLines.bulkPut(
        planned.flatMap(({ voided, line }) => [voided, line]),
      );
      const payload = { discounted: planned.length, ...supervision(actor) };
      return this.afterLines(scope, order, actor, payload);
    });
  }

  /** Hands a device over that has nothing left to pay. */
  async deliver(
    scope: Scope,
    orderId: ServiceOrderId,
    actor: SupervisedActor,
  ): Promise<ServiceOrderWithLines> {
    const { db } = this;
    // Opens its own transaction instead of using write, because consuming the free parts needs the
    // delivery tables as well. Stock and status thus change together or not at all.
    return db.transaction("rw", [...serviceOrderTables, ...deliveryTables], async () => {
      const before = await this.load(scope, orderId);
      const lines = await loadServiceLines(db, scope, orderId);
      requireCloser(actor);
      if (!isReadyServiceStatus(before.status)) {
        throw new Error("Solo se entrega un equipo listo o no reparado");
      }
      // Compares with zero exactly, so a negative pending amount blocks the handover just as an
      // unpaid one does.
      if (serviceOrderTotals(lines).pending !== 0) {
        throw new Error("La orden tiene montos sin cobrar");
      }
      const closed = changeServiceStatus(before, "ENTREGADO", actor.now);
      // The mark for an unpaid handover is added only when the rules see the bill as voided;
      // otherwise the field is absent, not false.
      const order: ServiceOrder = {
        ...deliveredOrder(before, closed, actor.now),
        ...(isVoidedBill(lines) && { deliveredUnpaid: true }),
      };
      await db.serviceOrders.put(order);
      // Runs after the checks above, so a refused delivery consumes nothing. The count it returns
      // reaches the event only when it is above zero.
      const freeParts = await consumeFreeParts(db, before, lines, actor);
      await this.note(order, "STATUS", actor, {
        from: before.status,
        to: order.status,
        ...(freeParts > 0 && { freeParts }),
        ...supervision(actor),
      });
      return { order, lines };
    });
  }

  /** Money that was left on account stays in the customer's favour. */
  async cancel(
    scope: Scope,
    orderId: ServiceOrderId,
    actor: SupervisedActor,
  ): Promise<ServiceOrderWithLines> {
    const { now, actorId, authorizedBy } = actor;
    // Trimmed once here, and the same text goes to each voided line, the order and the event.
    const reason = actor.reason?.trim();
    return this.write(async () => {
      const before = await this.load(scope, orderId);
      const lines = await loadServiceLines(this.db, scope, orderId);
      requireCloser(actor);
      if (!reason) throw new Error("Anular una orden pide un motivo");
      // Needs the lines as well as the order, because charges already made decide whether
      // cancelling is still possible.
      if (!canCancelOrder(before, lines)) {
        throw new Error("La orden ya tiene cobros: se corrige con nota de credito");
      }
      // Lines voided earlier are left out, so they keep their own person, time and reason.
      const voided = lines
        .filter(isLineActive)
        .map((line) => voidServiceLine(line, { by: actorId, at: now, reason }));
      // A cancelled order does not keep the code of the device: it is dropped from the record that
      // is stored.
      const { unlock: _forgotten, ...closed } = changeServiceStatus(before, "CANCELADO", now);
      const order: ServiceOrder = { ...closed, cancelReason: reason };
      await this.db.serviceOrderLines.bulkPut(voided);
      await this.db.serviceOrders.put(order);
      await this.note(order, "STATUS", actor, {
        from: before.status,
        to: order.status,
        reason,
        ...(authorizedBy && { authorizedBy }),
      });
      // Reads the lines again after the write, so the caller sees them voided.
      return this.withLines(scope, order);
    });
  }

  /**
   * Closes an order that nobody collected once the waiting time in the settings has passed. Unlike
   * cancel it leaves the lines as they are, so the amounts stay on record.
   */
  async abandon(
    scope: Scope,
    orderId: ServiceOrderId,
    actor: SupervisedActor & { readonly settings: ServiceSettings },
  ): Promise<ServiceOrder> {
    const { now, settings } = actor;
    return this.write(async () => {
      const before = await this.load(scope, orderId);
      requireCloser(actor);
      if (!isAbandonDue(before, now, settings)) {
        throw new Error(
          `Solo se marca abandonado despues de ${settings.abandonDays} dias sin recoger`,
        );
      }
      // As in cancel, the code of the device is removed together with the change of status.
      const { unlock: _forgotten, ...order } = changeServiceStatus(before, "ABANDONADO", now);
      await this.db.serviceOrders.put(order);
      const payload = { from: before.status, to: order.status, ...supervision(actor) };
      await this.note(order, "STATUS", actor, payload);
      return order;
    });
  }

  /** A new order for the same device, with the labour of the first one for nothing. */
  async reenterWarranty(
    scope: Scope,
    originId: ServiceOrderId,
    input: WarrantyReentry,
  ): Promise<ServiceOrder> {
    const { now, receivedBy: actorId, deviceId } = input;
    return this.write(async () => {
      const origin = await this.load(scope, originId);
      if (!isWarrantyActive(origin, now)) {
        throw new Error("La garantía de esta orden ya venció o no tiene garantía");
      }
      const { tenantId, storeId, customerId, customerName, customerPhone, device } = origin;
      // Customer and device are copied from the first order. The input is spread after them and
      // brings the new id, the fault now reported and who received the device.
      const owner = { tenantId, storeId, customerId, customerName, customerPhone, device };
      const intake = { ...owner, ...input, originOrderId: originId };
      const order = await this.addOrder(intake, { originNumber: origin.number });

      // Only active labour is carried over, so parts are not repeated for free, and the review
      // line is left out too. Each copy gets a new id and a price of zero but keeps its product
      // and quantity.
      const labour = (await loadServiceLines(this.db, scope, originId))
        .filter((line) => isLineActive(line) && line.kind === "LABOR")
        .filter(({ description }) => description !== reviewLineDescription)
        .map(({ productId, quantity, description }) => ({
          id: generateUuid(),
          kind: "LABOR" as const,
          productId,
          quantity,
          description: `Garantía: ${description.replace(/^Garantía: /, "")}`,
          unitPriceCents: 0,
          createdBy: actorId,
          deviceId,
          now,
        }));
      // A first order with only parts leaves nothing to copy; then no line is stored and no LINE
      // event is written.
      if (labour.length > 0) {
        await this.db.serviceOrderLines.bulkAdd(newServiceLines(order, labour));
        await this.note(order, "LINE", { actorId, now }, { added: labour.length });
      }
      // Links the two orders both ways: the first notes the number of the new one, whose CREATED
      // event already holds the number of the first.
      await this.note(origin, "WARRANTY", { actorId, now }, { number: order.number });
      return order;
    });
  }

  /**
   * Adds an event without changing the order. Loading it first ties the event to an order found in
   * this scope.
   */
  async addEvent(
    scope: Scope,
    orderId: ServiceOrderId,
    kind: ServiceEventKind,
    payload: ServiceOrderEvent["payload"],
    actor: ServiceActor,
  ): Promise<void> {
    await this.write(async () => {
      await this.note(await this.load(scope, orderId), kind, actor, payload);
    });
  }

  /** In cash or by any other method, or on what the customer owes. */
  async chargeToSale(charge: ServiceCharge & { readonly credit?: CreditCharge | undefined }) {
    const { db, sales } = this;
    const { credit, sale, actor, scope, orderId } = charge;
    if (!credit) {
      // A plain sale needs no preparation, so the request goes straight to the sales service. The
      // last argument, false here and true below, tells chargeServiceLines whether the sale is on
      // credit.
      const runSale = (request: typeof sale) => sales.processSaleTransaction(request);
      return chargeServiceLines(db, runSale, charge, false);
    }
    // The part of the deposits not yet applied to a sale, turned from cents into soles for the
    // credit functions: 2500 cents become 25.
    const leftAhead = async () =>
      centsToSoles((await this.getDeposits(scope, orderId)).unappliedCents);
    // Credit is prepared before the sale starts, so a refusal here means that chargeServiceLines
    // is never called.
    const approver = await this.credit.prepareCreditSale({
      input: sale,
      ...credit,
      leftAhead: await leftAhead(),
    });
    // The deposits are read again when the sale runs, because the amount used for the preparation
    // may have changed by then.
    const runSale = async (request: typeof sale) =>
      creditSaleTransaction(db, sales, request, approver, actor.now, await leftAhead());
    return chargeServiceLines(db, runSale, charge, true);
  }

  /**
   * Uses the deposit tables rather than those of the service orders, so it opens its own read
   * transaction.
   */
  getDeposits(scope: Scope, orderId: ServiceOrderId): Promise<ServiceDeposits> {
    return this.db.transaction("r", depositTables, async () =>
      loadServiceDeposits(this.db, scope, orderId),
    );
  }

  /**
   * Opens no transaction here. The customer service goes along because a deposit is also a payment
   * by the customer.
   */
  recordDeposit(
    scope: Scope,
    orderId: ServiceOrderId,
    deposit: NewServiceDeposit,
    actor: ServiceActor,
  ): Promise<void> {
    return recordServiceDeposit(this.db, this.customers, scope, orderId, deposit, actor);
  }

  private load(scope: Scope, orderId: ServiceOrderId): Promise<ServiceOrder> {
    return loadServiceOrder(this.db, scope, orderId);
  }

  /**
   * Must be awaited inside the transaction of the change it describes; otherwise the change could
   * be saved without its event.
   */
  private async note(
    order: ServiceOrder,
    kind: ServiceEventKind,
    actor: ServiceActor,
    payload: ServiceOrderEvent["payload"],
  ): Promise<void> {
    await this.db.serviceOrderEvents.add(buildServiceOrderEvent(order, kind, actor, payload));
  }

  /**
   * Common ending of the line changes: one LINE event, then the order with its lines read afresh.
   * The order is returned as it was passed in, since these steps change only lines.
   */
  private async afterLines(
    scope: Scope,
    order: ServiceOrder,
    actor: ServiceActor,
    payload: ServiceOrderEvent["payload"],
  ): Promise<ServiceOrderWithLines> {
    await this.note(order, "LINE", actor, payload);
    return this.withLines(scope, order);
  }

  private async withLines(scope: Scope, order: ServiceOrder): Promise<ServiceOrderWithLines> {
    return { order, lines: await loadServiceLines(this.db, scope, order.id) };
  }

  /**
   * Runs several reads in one transaction, so an order and its lines come from the same state of
   * the database.
   */
  private read<Result>(run: () => Promise<Result>): Promise<Result> {
    return this.db.transaction("r", serviceOrderTables, run);
  }

  /**
   * Whatever `run` throws rejects the promise and rolls back its writes, which is why the methods
   * can check and throw at any point. Tables outside this list cannot be used within it.
   */
  private write<Result>(run: () => Promise<Result>): Promise<Result> {
    return this.db.transaction("rw", serviceOrderTables, run);
  }
}

/**
 * Closing steps need a name on record, so an actor id that is empty or only spaces is refused.
 */
function requireCloser({ actorId }: ServiceActor): void {
  if (!actorId.trim()) throw new Error("Falta quien cierra la orden");
}

/**
 * Leaves out what was not given, so events carry no empty fields: a reason of " ok " without an
 * authorizer gives only `reason: "ok"`, and a blank reason gives nothing.
 */
const supervision = ({ reason, authorizedBy }: SupervisedActor) => ({
  ...(reason?.trim() && { reason: reason.trim() }),
  ...(authorizedBy && { authorizedBy }),
});
