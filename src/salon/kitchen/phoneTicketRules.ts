import type { DeviceId, IsoTime } from "#core/db/records/ids";
import type { KitchenTicket, OrderLine } from "#core/db/records/salon";
import { kitchenPrintMaxFailures, tillStationId } from "./kitchenTicketRules";

// What phones without printers tell the kitchens. One of the store's tills puts it on paper.

/** How long a till has for it before another one takes over. */
const takenMs = 20_000;
/** After a till failed the others come first. */
const othersTurnMs = 5_000;
/** A phone without a live connection hears every 30 seconds what the tills printed. */
const unheardMs = 40_000;

export interface TillView {
  readonly till: DeviceId;
  /** Whether it reaches the printer that the ticket is meant for. */
  readonly canPrint: boolean;
  /** How long this till has known of it. */
  readonly knownMs: number;
  /** How long a kitchen's display has time to show it. */
  readonly displayMs: number;
  readonly nowMs: number;
}

/** What a till does now with a ticket that is neither on paper nor on a display. */
export function tillPart(ticket: KitchenTicket, view: TillView): "PRINT" | "SHOW" | "WAIT" {
  const { nowMs, knownMs } = view;
  const since = (time: IsoTime) => nowMs - Date.parse(time);
  if (ticket.takenAt && since(ticket.takenAt) < takenMs) return "WAIT";

  const hasFailedHere = ticket.takenBy === view.till && ticket.printFailures > 0;
  if (hasFailedHere && since(ticket.updatedAt) < othersTurnMs) return "WAIT";
  const mayPrint = view.canPrint && ticket.printFailures < kitchenPrintMaxFailures;
  if (ticket.stationId !== tillStationId) {
    return mayPrint && knownMs >= view.displayMs ? "PRINT" : "WAIT";
  }
  if (mayPrint && !hasFailedHere) return "PRINT";
  return hasFailedHere || knownMs >= takenMs ? "SHOW" : "WAIT";
}

/** A ticket can come to a till before its dishes, or before their void: until then nobody can tell what it says. */
export const haveDishesArrived = (
  { kind }: KitchenTicket,
  lines: readonly (OrderLine | undefined)[],
): boolean => lines.every((line) => line && (kind !== "VOID" || line.voidedAt || line.saleId));

export const takenByTill = (
  ticket: KitchenTicket,
  till: DeviceId,
  now: IsoTime,
): KitchenTicket => ({
  ...ticket,
  takenBy: till,
  takenAt: now,
  updatedAt: now,
});

/** Every till may try again, also those that failed. */
export function freedForTills(
  { takenAt: _over, lastPrintError: _mended, ...ticket }: KitchenTicket,
  now: IsoTime,
): KitchenTicket {
  return { ...ticket, printFailures: 0, updatedAt: now };
}

/** Whether somebody must tell the kitchen in person: nobody printed it in time, though a till may yet. */
export function isUnheard(
  ticket: KitchenTicket,
  displayMs: number,
  nowMs: number,
  /** Since when the phone reaches the others without a break. */
  reachedMs: number,
): boolean {
  const { sentAt, takenAt = sentAt, stationId } = ticket;
  const knownMs = Math.max(Date.parse(sentAt), reachedMs);
  const dueMs = knownMs + (stationId === tillStationId ? 0 : displayMs);
  return nowMs - Math.max(dueMs, Date.parse(takenAt)) >= unheardMs;
}
