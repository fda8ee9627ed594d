/*
 * Compares the records of a salon with each other and with what the caller knows was ordered and
 * sold, and returns each contradiction as a text; an empty list means none was found. The order
 * lines are read once and handed to four checks: accounts, kitchen tickets, sales with shifts, and
 * amounts per dish. Nothing is written. Run it after the devices have exchanged their changes, as
 * a half-synchronised database can contradict itself.
 */
import { loadShiftTotals } from "#cash/shiftService";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { SaleId } from "#core/db/records/ids";
import type { OrderLine } from "#core/db/records/salon";
import { lineSaleIds } from "#pos/sales/chargedLineRules";
import { isLiveOrder } from "#salon/orders/openOrderRules";
import { activeLines, isSentToKitchen, unpaidLines } from "#salon/orders/orderLineRules";

/** What guests ordered of a dish, and how much less they wanted later. */
export interface OrderedDish {
  /**
   * The most that may be found of the dish in the end.
   */
  ordered: number;
  /**
   * How far the total may fall below ordered, not how far it must.
   */
  lowered: number;
}

/** What must not be after an evening, once every device has heard everything. */
export async function findSalonProblems(
  db: LocalDatabase,
  dishes: ReadonlyMap<string, OrderedDish>,
  sales: ReadonlySet<SaleId>,
): Promise<string[]> {
  const lines = await db.orderLines.toArray();
  return [
    ...(await findAccountProblems(db, lines)),
    ...(await findTicketProblems(db, lines)),
    ...(await findSaleProblems(db, lines, sales)),
    ...findAmountProblems(lines, dishes),
  ];
}

async function findAccountProblems(db: LocalDatabase, lines: readonly OrderLine[]) {
  const problems: string[] = [];
  const numbers = new Set<number>();
  for (const order of await db.openOrders.toArray()) {
    const own = activeLines(lines.filter(({ orderId }) => orderId === order.id));
    // An order must be live exactly as long as it owes something. One without active lines is
    // exempt, as it neither owes nor was paid.
    const owes = unpaidLines(own).length > 0;
    if (owes && !isLiveOrder(order)) problems.push(`${order.id} is ${order.status} and owes`);
    if (!owes && own.length > 0 && isLiveOrder(order))
      problems.push(`${order.id} is paid and open`);
    const { orderNumber } = order;
    const isOnPaper = own.some((line) => line.saleId || isSentToKitchen(line));
    // Numbers are compared only among live orders of which nothing was paid or sent to the
    // kitchen. An order that is already on paper may share its number with another.
    if (orderNumber === undefined || isOnPaper || !isLiveOrder(order)) continue;
    if (numbers.has(orderNumber)) problems.push(`two orders with number ${orderNumber}`);
    numbers.add(orderNumber);
  }
  return problems;
}

async function findTicketProblems(db: LocalDatabase, lines: readonly OrderLine[]) {
  // Tickets with a kind are left out; only those without one count as the ticket that brought a
  // line to the kitchen.
  const tickets = (await db.kitchenTickets.toArray()).filter(({ kind }) => !kind);
  return activeLines(lines).flatMap((line) => {
    const count = tickets.filter(({ lineIds }) => lineIds.includes(line.id)).length;
    // Finds a line printed twice as well as one marked as sent without a ticket, or on a ticket
    // without being marked.
    const expected = isSentToKitchen(line) ? 1 : 0;
    return count === expected ? [] : [`line ${line.id} stands on ${count} tickets`];
  });
}

async function findSaleProblems(
  db: LocalDatabase,
  lines: readonly OrderLine[],
  sales: ReadonlySet<SaleId>,
) {
  const problems: string[] = [];
  for (const id of sales) {
    // A sale missing from the database has no items and no status, so it goes on to the checks
    // below rather than counting as void.
    const { items = [], status } = (await db.sales.get(id)) ?? {};
    // Searches all lines, not just the active ones, so an inactive line that still names a sale is
    // found, too.
    const charged = lines.filter((line) => lineSaleIds(line).includes(id));
    if (status === "CANCELLED") {
      if (charged.length > 0) problems.push(`sale ${id} is void and pays`);
      continue;
    }
    if (charged.length === 0) problems.push(`sale ${id} is forgotten`);
    // Compares quantities, not rows: items of 2 and 1 match three lines of 1 each.
    const [sold, paid] = [items, charged].map((rows) =>
      rows.reduce((total, { quantity }) => total + quantity, 0),
    );
    if (sold !== paid) problems.push(`sale ${id} has ${sold} dishes, its lines ${paid}`);
  }
  for (const shift of await db.cashShifts.toArray()) {
    // The cash stored with the shift must equal what its totals give when worked out anew from
    // this database.
    const { expectedCash } = await loadShiftTotals(db, shift);
    if (shift.expectedCash !== expectedCash) problems.push(`${shift.id} has ${shift.expectedCash}`);
  }
  return problems;
}

/** Each dish is there once, owed or paid, however many sales paid it. Whoever wanted less may have come too late. */
const findAmountProblems = (
  lines: readonly OrderLine[],
  dishes: ReadonlyMap<string, OrderedDish>,
): string[] =>
  [...dishes].flatMap(([dish, { ordered, lowered }]) => {
    // A dish may be spread over several lines, for instance after a split, so their quantities are
    // added up.
    const own = activeLines(lines).filter(({ productId }) => productId === dish);
    const total = own.reduce((sum, { quantity }) => sum + quantity, 0);
    // With 5 ordered and 2 lowered, totals from 3 to 5 are right; 2 means a dish was lost and 6
    // that one was doubled.
    const isRight = total <= ordered && total >= ordered - lowered;
    return isRight ? [] : [`${total} ${dish} for ${ordered} ordered, ${lowered} less`];
  });
