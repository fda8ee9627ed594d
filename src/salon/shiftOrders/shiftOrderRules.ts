/*
 * Turns stored orders and their lines into the cards of a shift, then sums and filters these cards
 * and draws the list of waiters from them. The window functions come first: they settle from when
 * orders count and which ones belong. buildShiftOrderCards then groups the lines by order and
 * derives place, state and amounts, after which summarizeShiftOrders, filterShiftOrders and
 * shiftOrderWaiters work on the finished cards alone. No function here reads storage or the clock:
 * the time, the names and the sets of sale ids come in as arguments.
 */
import { compareByName } from "#catalog/nameRules";
import { daySpan, inTimeOrder, limaDate } from "#core/calendar";
import { type Cents, sumCents } from "#core/db/money/cents";
import type { IsoTime, ProductId, SaleId, UserId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type {
  DiningTableId,
  OpenOrder,
  OpenOrderId,
  OpenOrderType,
  OrderLine,
  OrderLineId,
} from "#core/db/records/salon";
import { groupBy } from "#core/groupByRules";
import { lineSaleIds } from "#pos/sales/chargedLineRules";
import { isLiveOrder } from "../orders/openOrderRules";
import { lineNameWithPackaging, orderedProductName } from "../orders/orderCartRules";
import { activeLines, linesAmountCents, unpaidLines } from "../orders/orderLineRules";

/** An account as the list of a shift shows it. */
export interface ShiftOrderEntry {
  readonly orderId: OpenOrderId;
  /** "#0012"; null for a table's account. */
  readonly number: string | null;
  /** Where it is served. */
  readonly place: string;
  /**
   * Left out, not set to undefined, when the order has no table or the table's label isn't known.
   */
  readonly tableLabel?: string;
  readonly kind: ShiftOrderKind;
  readonly state: ShiftOrderState;
  readonly openedAt: IsoTime;
  readonly waiterId: UserId;
  readonly waiterName: string;
  readonly totalCents: Cents;
  /**
   * Covers the lines charged by a sale of this shift. Together with unbilledCents it can stay
   * below totalCents, as lines paid before the shift are in neither.
   */
  readonly billedCents: Cents;
  /**
   * Zero as soon as the order is no longer live, whatever its lines say.
   */
  readonly unbilledCents: Cents;
  /** The first three. */
  readonly dishes: readonly string[];
  /**
   * How many lines come after the ones in dishes: 5 lines give 2, and 3 or fewer give 0.
   */
  readonly moreDishes: number;
  /** "Unida a Mesa 10 por Lucía Mendoza" */
  readonly mergedText?: string;
}

/**
 * SALE_VOID is a closed order whose sales were all cancelled, VOID an order that was itself
 * voided. They are told apart because the totals and the groups below treat them differently.
 */
export type ShiftOrderState =
  "OPEN" | "IN_KITCHEN" | "READY" | "SERVED" | "PAID" | "SALE_VOID" | "VOID";

export const shiftOrderStateLabels: Readonly<Record<ShiftOrderState, string>> = {
  OPEN: "Abierta",
  IN_KITCHEN: "En cocina",
  READY: "Listo",
  SERVED: "Servido",
  PAID: "Cobrado",
  SALE_VOID: "Venta anulada",
  VOID: "Anulado",
};

export type ShiftOrderKind = "TABLE" | "TAKEAWAY" | "DELIVERY";

export const shiftOrderKindLabels: Readonly<Record<ShiftOrderKind, string>> = {
  TABLE: "Mesa",
  TAKEAWAY: "Para llevar",
  DELIVERY: "Delivery",
};

/** Where an order is served that has no table. */
export const orderPlaceLabels: Readonly<Record<Exclude<OpenOrderType, "DINE_IN">, string>> = {
  TAKEAWAY: "Para llevar",
  COUNTER: "Mostrador",
  DELIVERY: "Delivery",
};

/**
 * Pads to four digits but cuts nothing: 12 becomes "#0012" and 12345 becomes "#12345".
 */
export const formatOrderNumber = (number: number): string => `#${String(number).padStart(4, "0")}`;

type TableLabels = ReadonlyMap<DiningTableId, string>;

/**
 * Undefined has two causes here, no table or a table that isn't in the map. orderPlace turns both
 * into a plain "Mesa" for a dine-in order.
 */
const tableLabelOf = (
  { tableId }: Pick<OpenOrder, "tableId">,
  tableLabels: TableLabels,
): string | undefined => (tableId ? tableLabels.get(tableId) : undefined);

const orderPlace = (
  order: Pick<OpenOrder, "type" | "tableId">,
  tableLabels: TableLabels,
): string =>
  order.type === "DINE_IN"
    ? (tableLabelOf(order, tableLabels) ?? "Mesa")
    : orderPlaceLabels[order.type];

/** "Mesa 4", or "Para llevar #0012" */
export function orderLabel(
  order: Pick<OpenOrder, "type" | "tableId" | "orderNumber">,
  tableLabels: TableLabels,
): string {
  const place = orderPlace(order, tableLabels);
  const { type, orderNumber } = order;
  // A dine-in order goes by its table even if it has a number. Other types fall back to the bare
  // place while they have none.
  return type === "DINE_IN" || !orderNumber ? place : `${place} ${formatOrderNumber(orderNumber)}`;
}

/** Since when orders count: the opening of the shift, or the first minute of the day. */
export const shiftWindowStart = (shiftOpenedAt: IsoTime | undefined, now: IsoTime): IsoTime =>
  shiftOpenedAt ?? daySpan(limaDate(now)).from;

/** Orders that began a day earlier may still have been open in the shift. */
export const shiftOrdersLookbackStart = (start: IsoTime): IsoTime =>
  new Date(Date.parse(start) - 86_400_000).toISOString();

/**
 * A live order counts however old it is. With a start at 08:00, one opened at 23:00 the evening
 * before counts if it closed at 08:30, but not if it closed at 07:30. The times are compared as
 * text, which follows time order as long as they share one ISO format.
 */
export const isOrderInShiftWindow = (order: OpenOrder, start: IsoTime): boolean =>
  isLiveOrder(order) ||
  order.openedAt >= start ||
  (order.closedAt !== undefined && order.closedAt >= start);

/**
 * Works out a single state for the whole order. A closed or void status decides at once; for the
 * rest it is the kitchen steps of the active lines that count.
 */
export function shiftOrderState(
  { status }: Pick<OpenOrder, "status">,
  lines: readonly OrderLine[],
  voidedSaleIds: ReadonlySet<SaleId>,
): ShiftOrderState {
  if (status === "CLOSED") {
    const saleIds = activeLines(lines).flatMap(lineSaleIds);
    // The length has to be checked because every() is true for an empty list, so a closed order
    // without sales would pass for voided. One valid sale is enough for PAID: of two sales with
    // one cancelled, the order is still paid.
    const isSaleVoid = saleIds.length > 0 && saleIds.every((id) => voidedSaleIds.has(id));
    return isSaleVoid ? "SALE_VOID" : "PAID";
  }
  if (status === "VOID") return "VOID";
  // Lines that skip the kitchen are left out, or their status would hold back or push forward the
  // state of the dishes.
  const steps = new Set(
    activeLines(lines)
      .filter(({ noKitchen }) => !noKitchen)
      .map(({ kitchenStatus }) => kitchenStatus),
  );
  // The least advanced step wins, so the order of these checks matters. One dish READY and another
  // SENT give IN_KITCHEN; one READY and another SERVED give READY. With no kitchen line at all the
  // order is OPEN.
  if (steps.has("SENT") || steps.has("PREPARING")) return "IN_KITCHEN";
  if (steps.has("READY")) return "READY";
  return steps.has("SERVED") ? "SERVED" : "OPEN";
}

/**
 * Folds four order types into three kinds: COUNTER joins TAKEAWAY here, though orderPlace still
 * shows it as "Mostrador".
 */
export function shiftOrderKind(type: OpenOrderType): ShiftOrderKind {
  if (type === "DINE_IN") return "TABLE";
  return type === "DELIVERY" ? "DELIVERY" : "TAKEAWAY";
}

/** What the cards need to know besides. */
interface ShiftFacts {
  readonly tableLabels: TableLabels;
  readonly productNames: ReadonlyMap<ProductId, string>;
  readonly waiterNames: ReadonlyMap<UserId, string>;
  /** Sales that charged one of the orders, but count for nothing in this shift. */
  readonly otherSaleIds: ReadonlySet<SaleId>;
  /** Those of them that were voided. */
  readonly voidedSaleIds: ReadonlySet<SaleId>;
}

const shownDishes = 3;

/** The newest first. */
export function buildShiftOrderCards(
  orders: readonly OpenOrder[],
  lines: readonly OrderLine[],
  facts: ShiftFacts,
): ShiftOrderEntry[] {
  // Sorted before grouping so that the dishes of a card come in the order they were added, which
  // decides the ones shown. The copy is needed because sort() changes its array in place.
  const inOrder = [...lines].sort((a, b) => inTimeOrder(a.createdAt, b.createdAt));
  const linesOf = groupBy(inOrder, ({ orderId }) => orderId);
  // A line in whose place another one came was no dish of its own, also when that one has moved to another table.
  const replacedIds = new Set(lines.map(({ replacesLineId }) => replacesLineId));
  // Finds the target account among the orders handed in; one outside them is called "otra cuenta".
  // The current name of whoever merged it goes before the name stored with the order, and without
  // either the " por ..." part is dropped.
  const mergedText = ({ mergedInto, mergedBy, mergedByName }: OpenOrder): string => {
    const target = orders.find(({ id }) => id === mergedInto);
    const place = target ? orderLabel(target, facts.tableLabels) : "otra cuenta";
    const name = (mergedBy && facts.waiterNames.get(mergedBy)) ?? mergedByName;
    return `Unida a ${place}${name ? ` por ${name}` : ""}`;
  };
  // An order without lines still gets a card, with an empty list. The text about the merge is
  // added just to orders that point to another account and are no longer live.
  return [...orders]
    .sort((a, b) => inTimeOrder(b.openedAt, a.openedAt))
    .map((order) => ({
      ...shiftOrderCard(order, linesOf.get(order.id) ?? [], { ...facts, replacedIds }),
      ...(order.mergedInto && !isLiveOrder(order) && { mergedText: mergedText(order) }),
    }));
}

function shiftOrderCard(
  order: OpenOrder,
  lines: readonly OrderLine[],
  facts: ShiftFacts & { readonly replacedIds: ReadonlySet<OrderLineId | undefined> },
): ShiftOrderEntry {
  const { tableLabels, productNames, waiterNames, otherSaleIds, replacedIds } = facts;
  const { id: orderId, orderNumber, openedAt, waiterId } = order;
  const tableLabel = tableLabelOf(order, tableLabels);
  const isVoid = order.status === "VOID";
  // A void order counts its lines whether active or not, so the card can still tell what was on
  // it. Replaced lines are taken out to avoid counting a dish twice: if a line of 2000 cents was
  // replaced by one of 2500, the total is 2500, not 4500.
  const served = isVoid ? lines.filter(({ id }) => !replacedIds.has(id)) : activeLines(lines);
  const nameOf = (line: OrderLine) =>
    lineNameWithPackaging(orderedProductName(line, productNames), line);
  // An example of the three amounts: a live order has 3000 cents paid before the shift, 2000 paid
  // in it and 1500 unpaid. The total is 6500, billed is 2000 because the first sale is in
  // otherSaleIds, and unbilled is 1500.
  return {
    orderId,
    number: orderNumber ? formatOrderNumber(orderNumber) : null,
    place: orderPlace(order, tableLabels),
    ...(tableLabel && { tableLabel }),
    kind: shiftOrderKind(order.type),
    state: shiftOrderState(order, lines, facts.voidedSaleIds),
    openedAt,
    waiterId,
    waiterName: waiterNames.get(waiterId) ?? order.waiterName ?? "Sin mozo",
    totalCents: linesAmountCents(served),
    billedCents: linesAmountCents(
      served.filter(({ saleId }) => saleId && !otherSaleIds.has(saleId)),
    ),
    unbilledCents: isLiveOrder(order) ? linesAmountCents(unpaidLines(lines)) : 0,
    dishes: served.slice(0, shownDishes).map((line) => `${line.quantity} ${nameOf(line)}`),
    moreDishes: Math.max(0, served.length - shownDishes),
  };
}

/** Of an order that was open when the shift began, some may have been paid before. Cancelled sales were no sales. */
export const isSaleOfShift = (
  { createdAt, status }: Pick<Sale, "createdAt" | "status">,
  start: IsoTime,
): boolean => createdAt >= start && status === "COMPLETED";

/**
 * An order whose sale was voided still counts in orders, but not in paid. Both amounts are taken
 * over every card, whatever its state.
 */
export const summarizeShiftOrders = (cards: readonly ShiftOrderEntry[]) => ({
  orders: cards.filter(({ state }) => state !== "VOID").length,
  paid: cards.filter(({ state }) => state === "PAID").length,
  toChargeCents: sumCents(cards.map(({ unbilledCents }) => unbilledCents)),
  salesCents: sumCents(cards.map(({ billedCents }) => billedCents)),
});

/**
 * Groups overlap and aren't the same as states: an order that is OPEN and has something unpaid is
 * in both ACTIVE and TO_CHARGE.
 */
export type ShiftOrderGroup = "ALL" | "ACTIVE" | "READY" | "TO_CHARGE" | "PAID" | "VOID";

export const shiftOrderGroupLabels: Readonly<Record<ShiftOrderGroup, string>> = {
  ALL: "Todos",
  ACTIVE: "En curso",
  READY: "Listos",
  TO_CHARGE: "Por cobrar",
  PAID: "Cobrados",
  VOID: "Anulados",
};

/**
 * The three conditions apply together, and "ALL" switches its own one off.
 */
export interface ShiftOrderFilter {
  readonly group: ShiftOrderGroup;
  readonly kind: ShiftOrderKind | "ALL";
  readonly waiterId: UserId | "ALL";
}

export const everyShiftOrder: ShiftOrderFilter = { group: "ALL", kind: "ALL", waiterId: "ALL" };

export function matchesShiftOrderGroup(
  {
    state,
    totalCents,
    unbilledCents,
  }: Pick<ShiftOrderEntry, "state" | "totalCents" | "unbilledCents">,
  group: ShiftOrderGroup,
): boolean {
  if (group === "ALL") return true;
  // Decided by the money, not the state, so an order still in the kitchen is found here too.
  if (group === "TO_CHARGE") return unbilledCents > 0;
  // READY is missing on purpose of the grouping: those orders have a group of their own.
  if (group === "ACTIVE") return state === "OPEN" || state === "IN_KITCHEN" || state === "SERVED";
  // Has to come before the check of the total below, since a voided sale belongs here whatever its
  // amount.
  if (group === "VOID" && state === "SALE_VOID") return true;
  // An account that went over to another one was voided with nothing on it: nobody lost anything.
  if (group === "VOID") return state === "VOID" && totalCents > 0;
  // What reaches this line is READY or PAID, two groups that share their name with a state.
  return state === group;
}

export const filterShiftOrders = (
  cards: readonly ShiftOrderEntry[],
  { group, kind, waiterId }: ShiftOrderFilter,
): ShiftOrderEntry[] =>
  cards.filter(
    (card) =>
      matchesShiftOrderGroup(card, group) &&
      (kind === "ALL" || card.kind === kind) &&
      (waiterId === "ALL" || card.waiterId === waiterId),
  );

export interface ShiftWaiter {
  readonly id: UserId;
  readonly name: string;
}

/** Everybody who serves one of the orders, by name. */
export function shiftOrderWaiters(cards: readonly ShiftOrderEntry[]): ShiftWaiter[] {
  const names = new Map<UserId, string>();
  for (const { waiterId, waiterName } of cards) {
    // The first name met for an id stays. With cards in the order of buildShiftOrderCards that is
    // the name on the waiter's newest order.
    if (!names.has(waiterId)) names.set(waiterId, waiterName);
  }
  return [...names].map(([id, name]) => ({ id, name })).sort(compareByName);
}
