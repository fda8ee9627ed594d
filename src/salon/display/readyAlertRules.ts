import type { UserId } from "#core/db/records/ids";
import type { OpenOrderId, OpenOrderType, OrderLine, StationId } from "#core/db/records/salon";
import type { BoardTicket } from "../kitchen/kitchenTicketRules";
import { isOnDisplay, isSharedDish, readyShownMs, unservedDishes } from "./kitchenCardRules";

/** Dishes of one kitchen that wait to be served. */
export interface ReadyAlert {
  readonly ticketId: string;
  /** Whose dishes they are now: accounts can be merged after they were sent. */
  readonly orderId: OpenOrderId;
  readonly stationId: StationId;
  readonly label: string;
  readonly orderType?: OpenOrderType | undefined;
  readonly movedTo?: string | undefined;
  readonly waiterId: UserId;
  readonly lines: readonly OrderLine[];
}

/** One for each ticket on which its kitchen has everything ready; of one waiter, or of all. */
export const readyAlerts = (
  entries: readonly BoardTicket[],
  waiterId: UserId | null,
  nowMs: number,
): ReadyAlert[] =>
  entries.flatMap((entry) => {
    const { ticket } = entry;
    if (ticket.kind === "VOID" || (waiterId && entry.waiterId !== waiterId)) return [];
    const unserved = unservedDishes(entry).filter((line) => !isForgotten(line, nowMs));
    if (unserved.some(({ kitchenStatus }) => kitchenStatus !== "READY")) return [];
    // Of a dish on paper it was another kitchen that said so, by its display.
    const lines = unserved.filter(
      ({ id }) => isOnDisplay(ticket) || !isSharedDish(entries, ticket.id, id),
    );
    const [first] = lines;
    if (!first) return [];
    const { id: ticketId, stationId, label } = ticket;
    const { orderId } = first;
    const { orderType, movedTo, waiterId: answers } = entry;
    return [{ ticketId, orderId, stationId, label, orderType, movedTo, waiterId: answers, lines }];
  });

/** Who pays first still waits for his dish. Half an hour after it was ready he has it, and nobody pressed "Servido". */
const isForgotten = ({ saleId, updatedAt }: OrderLine, nowMs: number): boolean =>
  saleId !== undefined && nowMs - Date.parse(updatedAt) > readyShownMs;
