import type { IsoTime, UserId } from "#core/db/records/ids";
import type { OpenOrderId, OrderLine, OrderLineId, StationId } from "#core/db/records/salon";
import type { BoardTicket } from "../kitchen/kitchenTicketRules";
import { isOrderLineActive } from "../orders/orderLineRules";

/** Dishes of one kitchen that wait to be served. */
export interface ReadyAlert {
  readonly ticketId: string;
  /** Whose dishes they are now: accounts can be merged after they were sent. */
  readonly orderId: OpenOrderId;
  readonly stationId: StationId;
  readonly label: string;
  /** Where its guests sit now, when that isn't where they ordered. */
  readonly movedTo?: string | undefined;
  readonly waiterId: UserId;
  readonly lineIds: readonly OrderLineId[];
}

/** Who pays at the table after a dish was ready has had it, whether or not somebody pressed "Servido". */
const wasEaten = ({ kitchenStatus, updatedAt }: OrderLine, paidAt: IsoTime | undefined): boolean =>
  kitchenStatus === "READY" && paidAt !== undefined && updatedAt <= paidAt;

/** One for each ticket on which everything is ready; of one waiter, or of all. */
export const readyAlerts = (
  entries: readonly BoardTicket[],
  waiterId: UserId | null,
): ReadyAlert[] =>
  entries.flatMap((entry) => {
    const { ticket, paidAt } = entry;
    if (ticket.kind === "VOID" || (waiterId && entry.waiterId !== waiterId)) return [];
    const lines = entry.lines.filter(
      (line) =>
        isOrderLineActive(line) && line.kitchenStatus !== "SERVED" && !wasEaten(line, paidAt),
    );
    const [first] = lines;
    if (!first || lines.some(({ kitchenStatus }) => kitchenStatus !== "READY")) return [];
    const { id: ticketId, stationId, label } = ticket;
    const lineIds = lines.map(({ id }) => id);
    const { orderId } = first;
    const { movedTo, waiterId: answers } = entry;
    return [{ ticketId, orderId, stationId, label, movedTo, waiterId: answers, lineIds }];
  });
