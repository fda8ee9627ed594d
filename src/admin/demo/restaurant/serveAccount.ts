/*
 * Replays one account through the salon's own rules and returns the records that come out. The
 * order is opened, the dishes become its lines, those with a status are sent to the kitchen, and
 * then they are moved on to that status; a bill may follow. Times are counted back from the
 * evening's now: the sending is a minute after the opening, the bill four minutes before now and
 * the last kitchen step two minutes before.
 */
import { toCents } from "#core/db/money/cents";
import type { DeviceId, IsoTime, UserId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type {
  KitchenStatus,
  KitchenTicket,
  LineModifier,
  OpenOrder,
  OrderEvent,
  OrderLine,
  Station,
} from "#core/db/records/salon";
import { generateUuid } from "#core/uuid";
import { buildKitchenTickets } from "#salon/kitchen/kitchenTicketRules";
import { newLineRoute } from "#salon/kitchen/stationRules";
import { buildNewOrder, transitionOrder } from "#salon/orders/openOrderRules";
import { addOrderLine, advanceKitchenStatus } from "#salon/orders/orderLineRules";
import { demoRestaurantId } from "../demoStoreIds";
import { restaurantTableId } from "./restaurantFloor";

/** What happened at a table of the demo restaurant. */
export interface Account {
  /** None: somebody waits for it at the counter. */
  readonly table?: number;
  /** What the kitchen calls it, when not by its table. */
  readonly label?: string;
  readonly waiter: UserId;
  readonly guests?: number;
  /**
   * Has to be more than 3 if a dish goes beyond SENT, or that step would not come after the
   * sending. At 16, the dishes are sent 15 minutes ago and move on 2 minutes ago.
   */
  readonly minutesAgo: number;
  readonly dishes: readonly Dish[];
  readonly hasAskedForBill?: true;
}

interface Dish {
  readonly name: string;
  readonly quantity: number;
  /** How far it is in the kitchen. */
  readonly status?: KitchenStatus;
  /**
   * The name of one of the product's packagings. Without a match, the product's own price counts.
   */
  readonly size?: string;
  readonly modifiers?: readonly LineModifier[];
  readonly note?: string;
}

export interface Evening {
  readonly products: readonly Product[];
  readonly stations: readonly Station[];
  /** Everything was typed at the till. */
  readonly deviceId: DeviceId;
  readonly now: IsoTime;
}

/**
 * Also the shape of the whole evening once restaurantAccounts has joined the accounts. Its keys
 * then become table names in DemoRestaurant.
 */
export interface ServedAccount {
  readonly openOrders: readonly OpenOrder[];
  readonly orderLines: readonly OrderLine[];
  readonly orderEvents: readonly OrderEvent[];
  readonly kitchenTickets: readonly KitchenTicket[];
}

const scope = { tenantId: demoRestaurantId, storeId: demoRestaurantId };

/** The account's records, as the salon itself would have made them. */
export function serveAccount(account: Account, evening: Evening, firstSeq: number): ServedAccount {
  const order = openAccount(account, evening);
  const dishes = account.dishes.map((dish) => ({ dish, line: orderDish(order, dish, evening) }));
  // Dishes without a status stay on the order but don't reach the kitchen.
  const forKitchen = dishes.flatMap(({ dish, line }) => (dish.status ? [line] : []));
  const sent = sendDishes(order, forKitchen, account, evening, firstSeq);
  const orderLines = dishes.map(({ dish: { status }, line }) => {
    // The lines that come back from the sending replace the ones that went in; a line that wasn't
    // sent is kept as it was typed.
    const known = sent.lines.find(({ id }) => id === line.id) ?? line;
    // A dish that already has its status after the sending needs no further step.
    const isFurther = status && status !== known.kitchenStatus;
    return isFurther ? advanceKitchenStatus(known, status, minutesBefore(evening, 2)) : known;
  });
  const kitchenTickets = sent.tickets;
  if (!account.hasAskedForBill) {
    return { openOrders: [order], orderLines, orderEvents: [], kitchenTickets };
  }

  // One time for the printed bill and for the order's change of state, so that the two agree.
  const at = minutesBefore(evening, 4);
  const printed: OrderEvent = {
    ...scope,
    id: generateUuid(),
    orderId: order.id,
    kind: "BILL_PRINTED",
    actorId: account.waiter,
    payload: { lineIds: orderLines.map(({ id }) => id) },
    at,
    updatedAt: at,
  };
  const openOrders = [transitionOrder(order, "BILL_REQUESTED", at)];
  return { openOrders, orderLines, orderEvents: [printed], kitchenTickets };
}

function openAccount({ table, waiter, guests, minutesAgo }: Account, evening: Evening): OpenOrder {
  const order = buildNewOrder({
    ...scope,
    id: generateUuid(),
    ...(table ? { type: "DINE_IN", tableId: restaurantTableId(table) } : { type: "TAKEAWAY" }),
    waiterId: waiter,
    guests,
    deviceId: evening.deviceId,
    now: minutesBefore(evening, minutesAgo),
  });
  // Only one account has no table, so the number can be fixed. It fits that account's label, Orden
  // 1.
  return table ? order : { ...order, orderNumber: 1 };
}

function orderDish(order: OpenOrder, dish: Dish, evening: Evening): OrderLine {
  const { products, stations, deviceId } = evening;
  const product = products.find(({ name }) => name === dish.name);
  // Names must match exactly. Stopping here keeps a misspelt dish from quietly missing on the
  // account.
  if (!product) throw new Error(`The restaurant's menu lacks ${dish.name}.`);
  // The Fuente of Ceviche Clásico costs 58 soles, so its line gets 5800 cents instead of the
  // product's 3200.
  const packaging = product.packagings?.find(({ name }) => name === dish.size);
  const { line } = addOrderLine(order, {
    id: generateUuid(),
    productId: product.id,
    quantity: dish.quantity,
    unitPriceCents: toCents(packaging?.price ?? product.price),
    packaging,
    modifiers: dish.modifiers,
    note: dish.note,
    ...newLineRoute(product, stations, true),
    isDish: product.isMenuItem,
    createdBy: order.waiterId,
    deviceId,
    now: order.openedAt,
  });
  return line;
}

/** A minute later. The displays were on all evening, so nothing of it waits for a printer. */
function sendDishes(
  order: OpenOrder,
  lines: readonly OrderLine[],
  { label, table, waiter, minutesAgo }: Account,
  evening: Evening,
  firstSeq: number,
) {
  // True of the account at table 12, where nothing has been sent yet.
  if (lines.length === 0) return { lines, tickets: [] };
  const now = minutesBefore(evening, minutesAgo - 1);
  // The name falls back to the table's number, as in Mesa 5, so an account without a table must
  // bring its own label.
  const sent = buildKitchenTickets(order, lines, {
    stations: evening.stations,
    label: label ?? `Mesa ${table}`,
    actorId: waiter,
    deviceId: evening.deviceId,
    now,
    newId: generateUuid,
    firstSeq,
  });
  return { ...sent, tickets: sent.tickets.map((ticket) => ({ ...ticket, ackedAt: now })) };
}

/**
 * Works in UTC and crosses midnight by itself: 74 minutes before 00:30 is 23:16 on the day before.
 * A time that can't be parsed makes toISOString throw.
 */
const minutesBefore = ({ now }: Pick<Evening, "now">, minutes: number): IsoTime =>
  new Date(Date.parse(now) - minutes * 60_000).toISOString();
