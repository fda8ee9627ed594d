import { useMemo, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { errorMessage } from "#app/widgets/errorMessage";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { KitchenStatus, OrderLineId } from "#core/db/records/salon";
import type { BoardTicket } from "../kitchen/kitchenTicketRules";
import { boardWindowMs } from "./kitchenCardRules";

const noTickets: readonly BoardTicket[] = [];
const timeNow = (): string => new Date().toISOString();
const failedText = "No se pudo guardar el cambio";

export type KitchenBoard = ReturnType<typeof useKitchenBoard>;

/** What the kitchens were told in the last hours, always as it is stored, and how they say how far they are. */
export function useKitchenBoard() {
  const { storeId } = useSession();
  const { kitchenTickets } = serviceRegistry;
  const scope = useMemo(() => ({ tenantId: storeId, storeId }), [storeId]);
  const [changeError, setChangeError] = useState<string | null>(null);
  const read = useLiveQuery(async () => {
    try {
      const since = new Date(Date.now() - boardWindowMs).toISOString();
      return { entries: await kitchenTickets.getBoard(scope, since), error: null };
    } catch (cause) {
      return { entries: noTickets, error: errorMessage(cause, failedText) };
    }
  }, [scope]);

  /** Answers whether it succeeded. Two dishes can be tapped at once, so none waits for the other. */
  async function change(operation: () => Promise<unknown>): Promise<boolean> {
    try {
      await operation();
      setChangeError(null);
      return true;
    } catch (cause) {
      setChangeError(errorMessage(cause, failedText));
      return false;
    }
  }

  return {
    entries: read?.entries ?? noTickets,
    isLoaded: read !== undefined && read.error === null,
    error: changeError ?? read?.error ?? null,
    advance: (lineIds: readonly OrderLineId[], status: KitchenStatus) =>
      change(() => kitchenTickets.advanceLines(scope, lineIds, status, timeNow())),
    markPartReady: (ticketId: string, lineIds: readonly OrderLineId[]) =>
      change(() => kitchenTickets.markPartReady(scope, ticketId, lineIds, timeNow())),
    serve: (ticketId: string, lineIds: readonly OrderLineId[]) =>
      change(() => kitchenTickets.serve(scope, ticketId, lineIds, timeNow())),
    dismissVoid: (ticketId: string) =>
      change(() => kitchenTickets.dismiss(scope, ticketId, timeNow())),
    acknowledge: (ticketIds: readonly string[]) =>
      change(() => kitchenTickets.acknowledge(scope, ticketIds, timeNow())),
  };
}
