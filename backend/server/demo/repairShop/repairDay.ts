/*
 * Carries out what a finished repair does on a given day: deposit, purchase of a part, charge,
 * handover, cancellation or abandonment. workOn picks the steps whose date matches the shift's
 * day, and the helpers replace the order, lines and events on the shared ToldRepair while sales
 * and cash movements go into the store's past. Days must be played in time order, because each
 * step builds on the state that the one before left behind. A separate function adds the accessory
 * sales.
 */
import type { Repair, RepairRecords } from "#admin/demo/repairShop/tellRepair";
import { limaDate } from "#core/calendar";
import { centsToSoles, formatCents, sumCents } from "#core/db/money/cents";
import { formatSoles } from "#core/db/money/soles";
import type { IsoTime } from "#core/db/records/ids";
import type { DocumentType } from "#core/db/records/sale";
import type {
  ServiceEventKind,
  ServiceOrder,
  ServiceOrderEvent,
  ServiceOrderLine,
  ServiceStatus,
} from "#core/db/records/serviceOrder";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import {
  bindSaleItemsToLines,
  serviceLinesToCart,
  serviceOrderSaleFields,
} from "#serviceOrders/charge/serviceCartRules";
import { partPurchaseCostCents } from "#serviceOrders/lines/partCostRules";
import {
  lineNetCents,
  linesToCharge,
  markLineCharged,
  voidServiceLine,
} from "#serviceOrders/lines/serviceLineRules";
import { deliveredOrder } from "#serviceOrders/orders/serviceDateRules";
import { buildServiceOrderEvent } from "#serviceOrders/orders/serviceOrderRecords";
import { changeServiceStatus } from "#serviceOrders/orders/serviceStatusRules";
import { pay } from "../past/debts";
import { recordSale } from "../past/sales";
import { limaMoment, type WorkingShift } from "../past/storePast";
import type { PastRepair, RepairEnding } from "./pastRepairs";

/** The records of a repair as far as its story is told. */
export interface ToldRepair extends RepairRecords {
  readonly repair: Repair | PastRepair;
  /**
   * Order, lines and events are replaced by new values as the days pass, so code that needs an
   * earlier state must keep it before calling a helper.
   */
  order: ServiceOrder;
  lines: readonly ServiceOrderLine[];
  events: readonly ServiceOrderEvent[];
}

/** Somebody needs a cable or a case on most days. */
export function sellAccessory(working: WorkingShift): void {
  const { past, day, randomFor } = working;
  const random = randomFor("accessory");
  const shelf = past.store.products.filter(({ category }) => category === "Accesorios");
  // On about three days in ten nobody buys anything. An empty shelf can end the same way, and the
  // next line covers both.
  const product = random.chance(0.7) ? random.pick(shelf) : undefined;
  if (!product) return;
  const { price } = product;
  const method = random.pick(["CASH", "CASH", "YAPE"] as const);
  // The time lies between 10:00 and 18:20, inside the shift. The payment equals the price of the
  // single item, so nothing is left owing.
  past.putSale(
    recordSale(working, random, {
      customer: undefined,
      lines: [{ product, quantity: 1, subtotal: price }],
      documentType: "BOLETA",
      now: limaMoment(day, random.whole(600, 1100), random.whole(0, 59)),
      paid: { method, payments: [{ id: random.uuid(), method, amount: price }] },
    }),
  );
}

/** Whatever happens to a repair on this day that moves money or ends it. */
export function workOn(working: WorkingShift, told: ToldRepair): void {
  // Repairs still in the shop have no ending, and their records stay as they were first told.
  if (!("ending" in told.repair)) return;
  const { deposit, boughtAt, ending, customer } = told.repair;
  // Compares the day in Lima, not in UTC, and narrows the type so that a missing time never
  // reaches the helpers.
  const isToday = (time: IsoTime | undefined): time is IsoTime =>
    time !== undefined && limaDate(time) === working.day;

  // Deposit, purchase and ending can share a day, and this order matters: the purchase rewrites
  // the lines that the ending may charge or void.
  if (deposit && isToday(deposit.at)) {
    const { id: serviceOrderId, number } = told.order;
    const notes = `A cuenta de la orden ${number}`;
    pay(working, customer, { pays: deposit.amount, by: "YAPE", notes, serviceOrderId }, deposit.at);
    note(told, "DEPOSIT", deposit.at, { amount: formatSoles(deposit.amount), method: "YAPE" });
  }
  if (isToday(boughtAt)) buyFromDrawer(working, told, boughtAt);
  if (isToday(ending.at)) end(working, told, ending);
}

function end(working: WorkingShift, told: ToldRepair, ending: RepairEnding): void {
  const { at } = ending;
  switch (ending.how) {
    case "PAID":
      // The lines are charged while the order is still open, and only then is it marked as
      // delivered.
      charge(working, told, ending.by, at);
      handOver(told, at, { byCharge: true });
      break;
    case "HANDED_OVER":
      handOver(told, at);
      break;
    case "CANCELLED": {
      const { reason } = ending;
      const by = told.repair.technician.id;
      // The lines are voided with the same time and reason as the cancellation. The reason is also
      // set on the order afterwards, since the status change takes none.
      told.lines = told.lines.map((line) => voidServiceLine(line, { by, at, reason }));
      changeStatus(told, "CANCELADO", at, { reason });
      told.order = { ...told.order, cancelReason: reason };
      break;
    }
    case "ABANDONED":
      changeStatus(told, "ABANDONADO", at);
  }
}

/** All of it at once, as the checkout or a sale on credit would have stored it. */
function charge(
  working: WorkingShift,
  told: ToldRepair,
  method: "CASH" | "YAPE" | "CARD" | "CREDIT",
  now: IsoTime,
): void {
  const { past, randomFor } = working;
  const { order, repair } = told;
  const { customer } = repair;
  // The order number is part of the seed, so two repairs charged on the same day draw different
  // ids.
  const random = randomFor(`charge ${order.number}`);
  const lines = linesToCharge(told.lines);
  // Summed in whole cents and turned into soles once, for the payment, which avoids rounding
  // errors along the way.
  const amount = sumCents(lines.map(lineNetCents));
  // A Peruvian RUC has 11 digits. Credit is checked first, so a company that buys on credit gets a
  // NOTA_VENTA and not a FACTURA.
  const isCompany = customer.documentNumber?.length === 11;
  const documentType: DocumentType =
    method === "CREDIT" ? "NOTA_VENTA" : isCompany ? "FACTURA" : "BOLETA";
  const sale = recordSale(working, random, {
    customer,
    lines: serviceLinesToCart(lines, past.store.products),
    documentType,
    now,
    paid: { method, payments: [{ id: random.uuid(), method, amount: centsToSoles(amount) }] },
  });
  // The plain sale is tied to the repair in both directions: here it gets the order's fields and
  // its items their lines, and below the lines get its id.
  past.putSale({
    ...sale,
    ...serviceOrderSaleFields(order),
    items: bindSaleItemsToLines(sale.items, lines),
  });
  // Lines are matched by object identity, so this works only while told.lines still holds the very
  // objects that were selected for charging.
  told.lines = told.lines.map((line) =>
    lines.includes(line) ? markLineCharged(line, sale.id, now) : line,
  );
  note(told, "CHARGE", now, {
    saleId: sale.id,
    receipt: formatDocumentNumber(sale.series, sale.correlative),
    amount: formatCents(amount),
    lines: lines.length,
    credit: method === "CREDIT",
  });
}

function handOver(told: ToldRepair, now: IsoTime, payload: object = {}): void {
  // The order as it was before the change is kept, because changeStatus replaces it and the
  // delivery needs both versions.
  const { order: before } = told;
  changeStatus(told, "ENTREGADO", now, payload);
  told.order = deliveredOrder(before, told.order, now);
}

function changeStatus(told: ToldRepair, to: ServiceStatus, now: IsoTime, payload: object = {}) {
  // Read before the change, or the event would show the new status on both sides.
  const { status: from } = told.order;
  told.order = changeServiceStatus(told.order, to, now);
  note(told, "STATUS", now, { from, to, ...payload });
}

/** The drawer pays for a part from outside. */
function buyFromDrawer({ past, shift, randomFor }: WorkingShift, told: ToldRepair, at: IsoTime) {
  const { order, repair } = told;
  const random = randomFor(`part ${order.number}`);
  told.lines = told.lines.map((line) => {
    // Parts paid for in another way and the shop's own lines pass through unchanged.
    if (line.partPurchase?.paidWith !== "CASH_DRAWER") return line;
    // The id is drawn first so that movement and line can refer to each other.
    const cashMovementId = random.uuid();
    const amountCents = partPurchaseCostCents(line);
    // The movement belongs to the shift that is open now, so it has to be added before that shift
    // closes to count in its totals.
    past.cashMovements.push({
      id: cashMovementId,
      tenantId: order.tenantId,
      shiftId: shift.id,
      cashierId: shift.cashierId,
      cashierName: shift.cashierName,
      type: "OUT",
      amount: centsToSoles(amountCents),
      reason: "REPUESTO_SERVICIO",
      notes: `Repuesto orden ${order.number}: ${line.description}`,
      authorizedBy: past.store.administrator.name,
      createdAt: at,
      serviceOrderId: order.id,
      serviceLineId: line.id,
    });
    // The purchase now holds its real cost, time and payer, which turns a planned part into a
    // bought one.
    const purchase = { amountCents, paidAt: at, paidBy: repair.technician.id, cashMovementId };
    return { ...line, partPurchase: { paidWith: "CASH_DRAWER", ...purchase }, updatedAt: at };
  });
}

/**
 * The repair's technician stands as the actor of every event added here. Events are appended in
 * the order of the calls and are not sorted by time.
 */
function note(told: ToldRepair, kind: ServiceEventKind, now: IsoTime, payload: object): void {
  const actor = { actorId: told.repair.technician.id, now };
  const event = buildServiceOrderEvent(told.order, kind, actor, { ...payload });
  told.events = [...told.events, event];
}
