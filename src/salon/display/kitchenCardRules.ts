import { compareTexts } from "#catalog/nameRules";
import { inTimeOrder } from "#core/calendar";
import { multiplyRounded, sumRounded } from "#core/db/money/numbers";
import type { IsoTime, ProductId, UserId } from "#core/db/records/ids";
import type {
  KitchenStatus,
  KitchenTicket,
  OpenOrderType,
  OrderLine,
  OrderLineId,
  StationId,
} from "#core/db/records/salon";
import type { BoardTicket } from "../kitchen/kitchenTicketRules";
import { comboPartsForStation, quantityText } from "../kitchen/stationRules";
import { lineNameWithPackaging, orderedProductName } from "../orders/orderCartRules";
import { isOrderLineActive } from "../orders/orderLineRules";

/** A ticket as the kitchen sees it. */
export interface KitchenCard {
  readonly ticket: KitchenTicket;
  readonly waiterId: UserId;
  readonly waiterName?: string;
  readonly orderType?: OpenOrderType;
  readonly movedTo?: string;
  /** What is left of it, each dish as far as this kitchen is with it. */
  readonly lines: readonly OrderLine[];
  readonly status: CardStatus;
  readonly elapsedMs: number;
  readonly level: CardLevel;
  /** It says what not to prepare any more. */
  readonly isVoid: boolean;
}

export type CardStatus = "NEW" | "PREPARING" | "READY";
export type CardLevel = "ok" | "warn" | "late";

export const cardStatusLabels: Readonly<Record<CardStatus, string>> = {
  NEW: "Nuevo",
  PREPARING: "Preparando",
  READY: "Listo",
};

export const orderTypeTags: Readonly<Record<OpenOrderType, string>> = {
  DINE_IN: "Mesa",
  TAKEAWAY: "Para llevar",
  DELIVERY: "Delivery",
  COUNTER: "Mostrador",
};

const minute = 60_000;
export const boardWindowMs = 12 * 60 * minute;
const warnAfterMs = 10 * minute;
const lateAfterMs = 20 * minute;
export const readyShownMs = 30 * minute;
const voidShownMs = 60 * minute;

export const lineStatus = ({ kitchenStatus }: Pick<OrderLine, "kitchenStatus">): CardStatus =>
  kitchenStatus === "READY" || kitchenStatus === "PREPARING" ? kitchenStatus : "NEW";

/** What a tap leads to, or nothing. */
export const nextKitchenStatus = ({
  kitchenStatus,
}: Pick<OrderLine, "kitchenStatus">): KitchenStatus | null => {
  if (kitchenStatus === "SENT") return "PREPARING";
  return kitchenStatus === "PREPARING" ? "READY" : null;
};

/** Voids first, then what is to be prepared, then what is ready; the oldest first in each. */
export function buildKitchenCards(
  entries: readonly BoardTicket[],
  stationId: StationId | null,
  nowMs: number,
): KitchenCard[] {
  const rank = ({ isVoid, status }: KitchenCard) => (isVoid ? 0 : status === "READY" ? 2 : 1);
  return entries
    .filter(({ ticket }) => !stationId || ticket.stationId === stationId)
    .flatMap((entry) => (entry.ticket.kind === "VOID" ? voidCard : dishCard)(entry, nowMs) ?? [])
    .sort((a, b) => rank(a) - rank(b) || inTimeOrder(a.ticket.sentAt, b.ticket.sentAt));
}

const elapsedSince = (time: string, nowMs: number): number => Math.max(0, nowMs - Date.parse(time));

function voidCard(entry: BoardTicket, nowMs: number): KitchenCard | null {
  const { ticket, lines } = entry;
  const elapsedMs = elapsedSince(ticket.sentAt, nowMs);
  if (ticket.dismissedAt || elapsedMs > voidShownMs || lines.length === 0) return null;
  return { ...entry, status: "NEW", elapsedMs, level: "late", isVoid: true };
}

function dishCard(entry: BoardTicket, nowMs: number): KitchenCard | null {
  const { ticket } = entry;
  const lines = unservedDishes(entry);
  if (lines.length === 0) return null;

  const status = cardStatus(lines);
  const lastChange = Math.max(...lines.map(({ updatedAt }) => Date.parse(updatedAt)));
  if (status === "READY" && nowMs - lastChange > readyShownMs) return null;
  const elapsedMs = elapsedSince(ticket.sentAt, nowMs);
  const level = status === "READY" ? "ok" : waitLevel(elapsedMs);
  return { ...entry, lines, status, elapsedMs, level, isVoid: false };
}

/** What is left of a ticket, each dish as far as its own kitchen is with it. */
export const unservedDishes = ({ ticket, lines, paidAt }: BoardTicket): OrderLine[] =>
  ticket.dismissedAt
    ? []
    : lines
        .filter((line) => isOrderLineActive(line) && line.kitchenStatus !== "SERVED")
        .map((line) => asSeenByKitchen(line, ticket))
        .filter((line) => !wasEaten(line, paidAt));

const asSeenByKitchen = (line: OrderLine, { readyLineIds, updatedAt }: KitchenTicket): OrderLine =>
  readyLineIds?.includes(line.id) ? { ...line, kitchenStatus: "READY", updatedAt } : line;

/** Who pays at the table after a dish was ready has had it, whether or not somebody pressed "Servido". */
const wasEaten = ({ kitchenStatus, updatedAt }: OrderLine, paidAt: IsoTime | undefined): boolean =>
  kitchenStatus === "READY" && paidAt !== undefined && updatedAt <= paidAt;

function cardStatus(lines: readonly OrderLine[]): CardStatus {
  const states = lines.map(lineStatus);
  if (states.every((state) => state === "READY")) return "READY";
  return states.every((state) => state === "NEW") ? "NEW" : "PREPARING";
}

function waitLevel(elapsedMs: number): CardLevel {
  if (elapsedMs >= lateAfterMs) return "late";
  return elapsedMs >= warnAfterMs ? "warn" : "ok";
}

/** What the kitchen hears of now. What got on paper before, while no display was open, it knows already. */
export const newsAmong = (
  cards: readonly KitchenCard[],
  knownIds: ReadonlySet<string>,
): KitchenCard[] => cards.filter(({ ticket }) => !knownIds.has(ticket.id) && !ticket.printedAt);

/** "12:05" */
export function formatElapsed(elapsedMs: number): string {
  const seconds = Math.floor(elapsedMs / 1000);
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, "0")}`;
}

type ProductNames = ReadonlyMap<ProductId, string>;
type PreparedDish = Pick<
  OrderLine,
  | "productId"
  | "productName"
  | "packagingId"
  | "packagingName"
  | "quantity"
  | "measure"
  | "modifiers"
  | "note"
>;

export const dishName = (line: PreparedDish, productNames: ProductNames): string =>
  lineNameWithPackaging(orderedProductName(line, productNames), line);

/** "2 x Lomo Saltado" */
export const dishText = (line: PreparedDish, productNames: ProductNames): string =>
  `${quantityText(line.quantity, line.measure)} x ${dishName(line, productNames)}`;

export interface DishTotal {
  readonly key: string;
  readonly name: string;
  readonly quantity: number;
  readonly measure: string | undefined;
  readonly modifiers: readonly string[];
}

/** What is left to prepare, added up over all tickets: the most first. */
export function summarizeKitchenDishes(
  cards: readonly KitchenCard[],
  productNames: ProductNames,
): DishTotal[] {
  const open = cards
    .filter(({ isVoid }) => !isVoid)
    .flatMap(({ ticket, lines }) =>
      lines
        .filter((line) => lineStatus(line) !== "READY")
        .flatMap((line) => preparedDishes(line, ticket.stationId)),
    );
  const totals = new Map<string, DishTotal>();
  for (const dish of open) {
    const modifiers = dish.modifiers.map(({ name }) => name).sort(compareTexts);
    const key = JSON.stringify([dish.productId, dish.packagingId, dish.measure, modifiers]);
    const quantity = sumRounded([totals.get(key)?.quantity ?? 0, dish.quantity], 3);
    const name = dishName(dish, productNames);
    totals.set(key, { key, name, quantity, measure: dish.measure, modifiers });
  }
  return [...totals.values()].sort(
    (a, b) =>
      b.quantity - a.quantity ||
      compareTexts(a.name, b.name) ||
      a.modifiers.length - b.modifiers.length,
  );
}

/** "2 x Seco de Res (Sin cebolla), 2 x Papa a la Huancaína": what one kitchen hands over. */
export const handedOverText = (
  lines: readonly OrderLine[],
  stationId: StationId,
  productNames: ProductNames,
): string =>
  lines
    .flatMap((line) => preparedDishes(line, stationId))
    .map((dish) => {
      const wishes = [...dish.modifiers.map(({ name }) => name), ...(dish.note ? [dish.note] : [])];
      const text = dishText(dish, productNames);
      return wishes.length > 0 ? `${text} (${wishes.join(", ")})` : text;
    })
    .join(", ");

/** The dish itself, or what this kitchen prepares of a combo. */
function preparedDishes(line: OrderLine, stationId: StationId): readonly PreparedDish[] {
  const { modifiers, note } = line;
  const parts = comboPartsForStation(line, stationId);
  if (parts.length === 0) return [line];
  return parts.map(({ productId, name, quantity, measure }) => ({
    productId,
    productName: name,
    ...(measure && { measure }),
    quantity: multiplyRounded(quantity, line.quantity, 3),
    modifiers,
    ...(note && { note }),
  }));
}

type ShownTicket = Pick<BoardTicket, "ticket">;

/** Kitchens with paper say nothing of how far they are. */
export const isOnDisplay = ({ ackedAt, readyLineIds }: KitchenTicket): boolean =>
  ackedAt !== undefined || readyLineIds !== undefined;

/** The displays that show a dish. */
const displaysOf = (entries: readonly ShownTicket[], lineId: OrderLineId): KitchenTicket[] =>
  entries.flatMap(({ ticket }) =>
    ticket.kind !== "VOID" && isOnDisplay(ticket) && ticket.lineIds.includes(lineId)
      ? [ticket]
      : [],
  );

/** Whether the display of another kitchen shows it, too. */
export const isSharedDish = (
  entries: readonly ShownTicket[],
  ownTicketId: string,
  lineId: OrderLineId,
): boolean => displaysOf(entries, lineId).some(({ id }) => id !== ownTicketId);

/** Dishes of which each kitchen has done its part, and nobody has said so yet. */
export function finishedSharedDishes(entries: readonly BoardTicket[]): OrderLineId[] {
  const candidates = entries.flatMap(({ ticket, lines }) =>
    lines.filter(
      (line) =>
        ticket.readyLineIds?.includes(line.id) &&
        isOrderLineActive(line) &&
        nextKitchenStatus(line) !== null,
    ),
  );
  const ids = [...new Set(candidates.map(({ id }) => id))];
  return ids.filter((id) =>
    displaysOf(entries, id).every(({ readyLineIds }) => readyLineIds?.includes(id)),
  );
}
