import type { UserId } from "#core/db/records/ids";
import type { DiningTableId, OpenOrderId, OrderLineId, StationId } from "#core/db/records/salon";
import { isTableNamedIn, tableTitle } from "../floor/tableJoinRules";
import type { TableView } from "../floor/tableViewRules";
import type { BoardTicket } from "../kitchen/kitchenTicketRules";
import { isOrderLineActive } from "../orders/orderLineRules";

/** Dishes of one kitchen that wait to be served. */
export interface ReadyAlert {
  readonly ticketId: string;
  /** Whose dishes they are now: accounts can be merged after they were sent. */
  readonly orderId: OpenOrderId;
  readonly tableId: DiningTableId | undefined;
  readonly stationId: StationId;
  readonly label: string;
  readonly waiterId: UserId;
  readonly lineIds: readonly OrderLineId[];
}

/** One for each ticket on which everything is ready; of one waiter, or of all. */
export const readyAlerts = (
  entries: readonly BoardTicket[],
  waiterId: UserId | null,
): ReadyAlert[] =>
  entries.flatMap((entry) => {
    const { ticket } = entry;
    if (ticket.kind === "VOID" || (waiterId && entry.waiterId !== waiterId)) return [];
    const lines = entry.lines.filter(
      (line) => isOrderLineActive(line) && line.kitchenStatus !== "SERVED",
    );
    const [first] = lines;
    if (!first || lines.some(({ kitchenStatus }) => kitchenStatus !== "READY")) return [];
    const { id: ticketId, stationId, label } = ticket;
    const lineIds = lines.map(({ id }) => id);
    const { orderId } = first;
    const tableId = entry.tableIds.get(orderId);
    return [{ ticketId, orderId, tableId, stationId, label, waiterId: entry.waiterId, lineIds }];
  });

/** Where the dishes go when their guests have moved since they ordered. They may have paid already. */
export function movedTo(
  { tableId, label }: Pick<ReadyAlert, "tableId" | "label">,
  views: readonly TableView[],
): string | undefined {
  const view = views.find(({ table }) => table.id === tableId);
  return view && !isTableNamedIn(label, view.table) ? tableTitle(view) : undefined;
}
