/*
 * Lets regular customers take goods on credit and pay off debts on fixed days, and derives from
 * that what each of them owes today. A planned event becomes a sale paid by credit, a customer
 * payment, or both, written into the shift that is open. Once the whole past is known, the
 * balances are worked out anew from the sales and payments instead of being kept up along the way.
 */
import { addDays, daysBetween } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { sumSoles } from "#core/db/money/soles";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { IsoTime } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { buildCustomerLedger } from "#customers/ledger/ledgerRules";
import { lineListAmount } from "#pos/sales/cartRules";
import { recordSale } from "./sales";
import { limaMoment, type WorkingShift } from "./storePast";

/**
 * The keys must match the products' names exactly; a name that no product has is passed over.
 */
type Taken = Readonly<Record<string, number>>;

interface DebtEvent {
  readonly daysAgo: number;
  /** As the customers are listed. */
  readonly customer: string;
  /** Products by name, and how many of each he took on credit. */
  readonly takes?: Taken;
  readonly pays?: Soles;
  /**
   * Cash, unless something else is given.
   */
  readonly by?: CustomerPayment["paymentMethod"];
  readonly notes?: string;
}

/**
 * Customers are found by these names, and an event whose customer the store doesn't have is left
 * out.
 */
const grocer = "Bodega Santa Rosita";
const cafe = "Cafetería El Rincón S.A.C.";
const restaurant = "Restaurante Mi Sazón E.I.R.L.";

/** One who is late and paid a part, one who has almost reached his limit, one who paid ahead, and a neighbour. */
const events: readonly DebtEvent[] = [
  { daysAgo: 24, customer: grocer, takes: { "Pan Francés": 80, "Pan Baguette": 20 } },
  { daysAgo: 17, customer: grocer, takes: { "Pan Francés": 100 } },
  { daysAgo: 12, customer: cafe, pays: 100, by: "YAPE", notes: "Paga por adelantado" },
  { daysAgo: 10, customer: grocer, pays: 30, by: "CASH" },
  { daysAgo: 9, customer: restaurant, takes: { "Empanada de Carne": 12, "Pan Baguette": 15 } },
  { daysAgo: 5, customer: cafe, takes: { "Croissant de Mantequilla": 20 } },
  {
    daysAgo: 3,
    customer: restaurant,
    takes: { "Torta de Chocolate (porción)": 10, "Pan Francés": 16 },
  },
  {
    daysAgo: 1,
    customer: "Carmen Huamán",
    takes: { "Pan Francés": 6, "Torta de Chocolate (porción)": 1 },
  },
];

/** Regular customers come as soon as the shop opens, before anybody else. */
export function sellOnCredit(working: WorkingShift): void {
  const { past, day, today, opens, randomFor } = working;
  // A day can have several turns, and each would book the day's events again. Only a turn that
  // opens by 12:00 takes them.
  if (opens > 12 * 60) return; // the afternoon's turn
  const random = randomFor("debts");
  const ofToday = events.filter(({ daysAgo }) => daysAgo === daysBetween(day, today));
  // Events of the same day follow one another by a minute: with an opening at 7:00 the first comes
  // at 7:02, the second at 7:03.
  for (const [place, event] of ofToday.entries()) {
    const customer = past.store.customers.find(({ name }) => name === event.customer);
    const now = limaMoment(day, opens + 2 + place, random.whole(0, 59));
    if (customer && event.takes) take(working, customer, event.takes, now);
    // The amount is repeated because only here is it known to be there, while the event's type
    // leaves it open.
    if (customer && event.pays) pay(working, customer, { ...event, pays: event.pays }, now);
  }
}

function take(working: WorkingShift, customer: Customer, taken: Taken, now: IsoTime): void {
  const { past, randomFor } = working;
  // Each customer has a source of his own, so one more buyer leaves the others' records as they
  // were.
  const random = randomFor(`credit ${customer.name}`);
  const lines = past.store.products.flatMap((product) => {
    const quantity = taken[product.name];
    if (!quantity) return [];
    // Taken off at once, so the later events of the shift find the shelf without these goods.
    past.shelf.set(product.id, (past.shelf.get(product.id) ?? 0) - quantity);
    return [{ product, quantity, subtotal: lineListAmount({ product, quantity }) }];
  });
  const amount = sumSoles(lines.map(({ subtotal }) => subtotal));
  // One credit payment covers the whole sale, so no part of it is cash for the drawer.
  const payments = [{ id: random.uuid(), method: "CREDIT" as const, amount }];
  const paid = { method: "CREDIT" as const, payments };
  past.putSale(
    recordSale(working, random, { customer, lines, documentType: "NOTA_VENTA", now, paid }),
  );
}

/**
 * The amount is required here, and a payment can also be tied to a service order.
 */
type Paid = Pick<DebtEvent, "by" | "notes"> &
  Pick<CustomerPayment, "serviceOrderId"> & { readonly pays: Soles };

/** Takes money for what a customer owes, or will owe. */
export function pay(
  { past, shift, randomFor }: WorkingShift,
  customer: Customer,
  { pays: amount, by = "CASH", notes, serviceOrderId }: Paid,
  createdAt: IsoTime,
): void {
  const random = randomFor(`payment ${customer.name}`);
  const { id: shiftId, tenantId, cashierId, cashierName } = shift;
  // Shared by the payment and the cash movement, so amount, time and cashier agree in both.
  const taken = { tenantId, shiftId, cashierId, cashierName, amount, createdAt };
  past.customerPayments.push({
    ...taken,
    id: random.uuid(),
    customerId: customer.id,
    customerName: customer.name,
    paymentMethod: by,
    ...(notes && { notes }),
    ...(serviceOrderId && { serviceOrderId }),
  });
  // Only cash reaches the drawer. 30 in cash make a payment and a movement of 30 into it, while
  // 100 by Yape make the payment alone.
  if (by !== "CASH") return;
  past.cashMovements.push({
    ...taken,
    id: random.uuid(),
    type: "IN",
    reason: "OTRO",
    notes: `Abono de cliente: ${customer.name}`,
    authorizedBy: cashierName,
  });
}

/** The customers as their sales and payments leave them. What they owed before was written down a month ago. */
export function withDebts(
  customers: readonly Customer[],
  sales: readonly Sale[],
  payments: readonly CustomerPayment[],
  today: string,
): Customer[] {
  // The planned events begin 24 days ago, so all of them fall after this opening.
  const creditOpeningAt = limaMoment(addDays(today, -30), 9 * 60);
  return customers.map((customer) => {
    // The balance that the customer comes with is read as the old debt. The ledger starts from it,
    // and its result then takes the place of the current balance.
    const creditOpeningBalance = customer.currentBalance;
    const fixed: Customer = { ...customer, creditOpeningBalance, creditOpeningAt };
    const { balance } = buildCustomerLedger(fixed, sales, payments);
    return { ...fixed, currentBalance: balance };
  });
}
