import { isAdminUser } from "#admin/staff/roleRules";
import { useSession } from "#app/session";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import { markKitchenReady, type TableView } from "../floor/tableViewRules";
import type { WaiterSession } from "../waiters/useWaiterSession";
import { type ReadyAlert, readyAlerts } from "./readyAlertRules";
import { useKitchenBoard } from "./useKitchenBoard";

export type ReadyDishes = ReturnType<typeof useReadyDishes>;

/** What the kitchens have ready: for whom somebody serves, and on which tables. */
export function useReadyDishes({ actor, isSwitched }: Pick<WaiterSession, "actor" | "isSwitched">) {
  const { user } = useSession();
  const board = useKitchenBoard();
  const nowMs = useMinuteClock().getTime();
  const seesAll = isAdminUser(user) && !isSwitched;
  const orderIds = new Set(readyAlerts(board.entries, null, nowMs).map(({ orderId }) => orderId));
  return {
    alerts: readyAlerts(board.entries, seesAll ? null : actor.id, nowMs),
    error: board.error,
    serve: ({ ticketId, lines }: ReadyAlert) =>
      board.serve(
        ticketId,
        lines.map(({ id }) => id),
      ),
    markTables: <Floor extends { readonly views: readonly TableView[] }>(floor: Floor): Floor => ({
      ...floor,
      views: markKitchenReady(floor.views, orderIds),
    }),
  };
}
