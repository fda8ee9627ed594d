import { compareTexts } from "#catalog/nameRules";
import { inTimeOrder } from "#core/calendar";
import { sumRounded } from "#core/db/money/numbers";
import type { ProductId, UserId } from "#core/db/records/ids";
import type {
  KitchenStatus,
  KitchenTicket,
  OpenOrderType,
  OrderLine,
  OrderLineId,
  StationId,
} from "#core/db/records/salon";
import type { BoardTicket } from "../kitchen/kitchenTicketRules";
import { quantityText } from "../kitchen/stationRules";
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
const readyShownMs = 30 * minute;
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
  const lines = entry.lines
    .filter((line) => isOrderLineActive(line) && line.kitchenStatus !== "SERVED")
    .map((line) => asSeenByKitchen(line, ticket));
  if (lines.length === 0) return null;

  const status = cardStatus(lines);
  const changes = [...lines, ...(ticket.readyLineIds ? [ticket] : [])];
  const lastChange = Math.max(...changes.map(({ updatedAt }) => Date.parse(updatedAt)));
  if (status === "READY" && nowMs - lastChange > readyShownMs) return null;
  const elapsedMs = elapsedSince(ticket.sentAt, nowMs);
  const level = status === "READY" ? "ok" : waitLevel(elapsedMs);
  return { ...entry, lines, status, elapsedMs, level, isVoid: false };
}

const asSeenByKitchen = (line: OrderLine, { readyLineIds }: KitchenTicket): OrderLine =>
  readyLineIds?.includes(line.id) ? { ...line, kitchenStatus: "READY" } : line;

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

export const dishName = (line: OrderLine, productNames: ProductNames): string =>
  lineNameWithPackaging(orderedProductName(line, productNames), line);

/** "2 x Lomo Saltado" */
export const dishText = (line: OrderLine, productNames: ProductNames): string =>
  `${quantityText(line.quantity)} x ${dishName(line, productNames)}`;

export interface DishTotal {
  readonly key: string;
  readonly name: string;
  readonly quantity: number;
  readonly modifiers: readonly string[];
}

/** What is left to prepare, added up over all tickets: the most first. */
export function summarizeKitchenDishes(
  cards: readonly KitchenCard[],
  productNames: ProductNames,
): DishTotal[] {
  // A combo stands on the ticket of each kitchen that prepares some of it.
  const open = new Map<OrderLineId, OrderLine>();
  for (const line of cards.filter(({ isVoid }) => !isVoid).flatMap(({ lines }) => lines)) {
    if (lineStatus(line) !== "READY") open.set(line.id, line);
  }
  const totals = new Map<string, DishTotal>();
  for (const line of open.values()) {
    const modifiers = line.modifiers.map(({ name }) => name).sort(compareTexts);
    const key = JSON.stringify([line.productId, line.packagingId, modifiers]);
    const quantity = sumRounded([totals.get(key)?.quantity ?? 0, line.quantity], 3);
    totals.set(key, { key, name: dishName(line, productNames), quantity, modifiers });
  }
  return [...totals.values()].sort(
    (a, b) =>
      b.quantity - a.quantity ||
      compareTexts(a.name, b.name) ||
      a.modifiers.length - b.modifiers.length,
  );
}

/** The displays that show a dish. Kitchens with paper say nothing of how far they are. */
const displaysOf = (entries: readonly BoardTicket[], lineId: OrderLineId): KitchenTicket[] =>
  entries.flatMap(({ ticket }) => {
    const isShown = ticket.ackedAt || ticket.readyLineIds;
    return ticket.kind !== "VOID" && isShown && ticket.lineIds.includes(lineId) ? [ticket] : [];
  });

/** Whether the display of another kitchen shows it, too. */
export const isSharedDish = (
  entries: readonly BoardTicket[],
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
