import type { DeviceId, IsoTime, UserId } from "#core/db/records/ids";
import type {
  KitchenTicket,
  OpenOrder,
  OpenOrderType,
  OrderLine,
  OrderLineId,
  Station,
  StationId,
} from "#core/db/records/salon";
import {
  endedWord,
  isCounterOrder,
  isLiveOrder,
  settledOrder,
  toVoidedOrder,
} from "../orders/openOrderRules";
import {
  advanceKitchenStatus,
  isSentToKitchen,
  unpaidLines,
  voidOrderLine,
} from "../orders/orderLineRules";
import { routeLine, withRoute } from "./stationRules";

/** How something reaches the kitchens. Without stations the till prints one paper for all. */
export interface KitchenMessage {
  readonly stations: readonly Station[];
  /** Whose dishes they are, where no table says it: "Orden 7". */
  readonly label: string;
  readonly actorId: UserId;
  readonly deviceId: DeviceId;
  readonly now: IsoTime;
  /** This device prints nothing: a till does. */
  readonly forTill?: boolean | undefined;
}

export interface VoidMessage extends KitchenMessage {
  readonly reason: string;
  /** The supervisor whose password was given. */
  readonly authorizedBy: UserId;
}

/** A ticket with its dishes as they are now, and who answers for them. */
export interface BoardTicket {
  readonly ticket: KitchenTicket;
  readonly waiterId: UserId;
  readonly waiterName?: string;
  readonly orderType?: OpenOrderType;
  readonly lines: readonly OrderLine[];
  /** Where its guests sit now, or their number, when that isn't what the ticket says. */
  readonly movedTo?: string;
  /** When the table was paid. */
  readonly paidAt?: IsoTime;
}

type NewId = () => string;

/** What waits to be sent. */
export const linesForKitchen = (lines: readonly OrderLine[]): OrderLine[] =>
  unpaidLines(lines).filter((line) => !isSentToKitchen(line) && !line.noKitchen);

/**
 * Where the kitchens cook for a table, what they weren't told is a slip: its guests would pay for it. At the counter people
 * pay first.
 */
export const forgottenLines = (
  order: Pick<OpenOrder, "type">,
  owed: readonly OrderLine[],
): OrderLine[] =>
  !isCounterOrder(order) && owed.some(isSentToKitchen) ? linesForKitchen(owed) : [];

/** One that isn't would keep the kitchens from seeing all others. */
export const isReadableTicket = ({ lineIds, readyLineIds = [] }: KitchenTicket): boolean =>
  [lineIds, readyLineIds].every(
    (ids) => Array.isArray(ids) && ids.every((id) => typeof id === "string"),
  );

export const nextTicketSeq = (tickets: readonly Pick<KitchenTicket, "kind" | "seq">[]): number =>
  1 +
  tickets
    .filter(({ kind }) => kind !== "VOID")
    .reduce((highest, { seq = 0 }) => Math.max(highest, seq), 0);

/** One ticket for each kitchen that has something to prepare. */
export function buildKitchenTickets(
  order: OpenOrder,
  lines: readonly OrderLine[],
  message: KitchenMessage & { readonly newId: NewId; readonly firstSeq: number },
): { lines: OrderLine[]; tickets: KitchenTicket[] } {
  const { stations, actorId, deviceId, now, newId, firstSeq } = message;
  if (!isLiveOrder(order)) throw new Error(`No se envia a cocina una cuenta ${endedWord(order)}`);
  if (!actorId.trim() || !deviceId.trim()) {
    throw new Error("Falta quien o que equipo envia a cocina");
  }
  if (!message.label.trim()) {
    throw new Error("Falta la mesa o el numero de orden de la comanda");
  }
  const waiting = linesForKitchen(lines).map((line) => withRoute(line, stations));
  if (waiting.length === 0) throw new Error("No hay nada nuevo para enviar a cocina");

  const linesOf = new Map<StationId, OrderLineId[]>();
  for (const line of waiting) {
    for (const stationId of kitchensOf(line, message)) {
      linesOf.set(stationId, [...(linesOf.get(stationId) ?? []), line.id]);
    }
  }
  return {
    lines: waiting.map((line) => ({
      ...advanceKitchenStatus(line, "SENT", now),
      sentLabel: message.label.trim(),
    })),
    tickets: [...linesOf].map(([stationId, lineIds], index) => ({
      ...newTicket(order, message, newId(), stationId, lineIds),
      ...(stationId !== tillStationId && { seq: firstSeq + index }),
    })),
  };
}

/** In place of a kitchen: all of them hear of it by one paper of the till. */
export const tillStationId: StationId = "CAJA";

/** Who is told of a dish. What no kitchen gets from a phone without printers, the till puts on paper. */
function kitchensOf(line: OrderLine, { stations, forTill }: KitchenMessage): StationId[] {
  const kitchens = routeLine(line, stations);
  return kitchens.length === 0 && forTill ? [tillStationId] : kitchens;
}

const newTicket = (
  { tenantId, storeId, id: orderId }: OpenOrder,
  { label, actorId, deviceId, now, forTill }: KitchenMessage,
  id: string,
  stationId: StationId,
  lineIds: readonly OrderLineId[],
): KitchenTicket => ({
  id,
  tenantId,
  storeId,
  orderId,
  stationId,
  lineIds,
  label: label.trim(),
  sentBy: actorId,
  deviceId,
  ...(forTill && { forTill }),
  sentAt: now,
  printFailures: 0,
  updatedAt: now,
});

/** Voids a dish that a kitchen knows of, and tells that kitchen unless it was served. */
export function buildSentLineVoid(
  order: OpenOrder,
  line: OrderLine,
  message: VoidMessage & { readonly newId: NewId },
): { line: OrderLine; tickets: KitchenTicket[] } {
  const { reason, actorId, authorizedBy, now, newId } = message;
  if (!isLiveOrder(order)) throw new Error(`No se anula consumo de una cuenta ${endedWord(order)}`);
  if (line.orderId !== order.id) throw new Error("La linea no es de esta cuenta");
  if (!isSentToKitchen(line)) throw new Error("Lo que no se envio a cocina se anula sin clave");
  requireSupervisor(authorizedBy);
  const told = line.kitchenStatus === "SERVED" ? [] : kitchensOf(line, message);
  return {
    line: voidOrderLine(line, { reason, by: actorId, at: now, authorizedBy }),
    tickets: told.map((stationId) => ({
      ...newTicket(order, message, newId(), stationId, [line.id]),
      kind: "VOID",
    })),
  };
}

export function voidOrderWithSentLines(
  order: OpenOrder,
  lines: readonly OrderLine[],
  message: VoidMessage & { readonly newId: NewId },
): { order: OpenOrder; lines: OrderLine[]; tickets: KitchenTicket[] } {
  const { reason, actorId, authorizedBy, now } = message;
  requireSupervisor(authorizedBy);
  const voids = unpaidLines(lines).map((line) =>
    isSentToKitchen(line)
      ? buildSentLineVoid(order, line, message)
      : { line: voidOrderLine(line, { reason, by: actorId, at: now, authorizedBy }), tickets: [] },
  );
  const settled = settledOrder(order, lines, now);
  return {
    order: settled === order ? toVoidedOrder(order, lines, now) : settled,
    lines: voids.map(({ line }) => line),
    tickets: voids.flatMap(({ tickets }) => tickets),
  };
}

function requireSupervisor(authorizedBy: UserId): void {
  if (authorizedBy.trim()) return;
  throw new Error("Anular lo enviado a cocina pide la clave de un supervisor");
}

/** How long a display has time to show a ticket before it is printed. */
export const kitchenPrintDelayMs = 20_000;
export const kitchenPrintMaxFailures = 2;
/** Nobody cooks what was ordered longer ago. */
export const kitchenPrintWindowMs = 7_200_000;

export type PrintDecision =
  | { readonly action: "done" | "gave-up" | "print" }
  | { readonly action: "wait"; readonly ms: number };

/** Whether the device that sent a ticket prints it now. */
export function kitchenPrintDecision(
  ticket: Pick<KitchenTicket, "ackedAt" | "printedAt" | "sentAt" | "printFailures">,
  nowMs: number,
  isOnline: boolean,
  delayMs = kitchenPrintDelayMs,
): PrintDecision {
  if (ticket.ackedAt || ticket.printedAt) return { action: "done" };
  const age = nowMs - Date.parse(ticket.sentAt);
  if (!Number.isFinite(age) || age > kitchenPrintWindowMs) return { action: "done" };
  if (ticket.printFailures >= kitchenPrintMaxFailures) return { action: "gave-up" };
  if (!isOnline || age >= delayMs) return { action: "print" };
  return { action: "wait", ms: delayMs - age };
}

export function withTicketPrinted(ticket: KitchenTicket, now: IsoTime): KitchenTicket {
  const { lastPrintError: _mended, ...rest } = ticket;
  return { ...rest, printedAt: now, updatedAt: now };
}

export function withTicketPrintFailure(
  { takenAt: _over, ...ticket }: KitchenTicket,
  error: string,
  now: IsoTime,
  /** No printer ever got anything of it: what comes later is the first paper. */
  isUntouched = false,
): KitchenTicket {
  const { takenBy: _inVain, ...untouched } = ticket;
  return {
    ...(isUntouched ? untouched : ticket),
    printFailures: ticket.printFailures + 1,
    lastPrintError: error.slice(0, 200),
    updatedAt: now,
  };
}
