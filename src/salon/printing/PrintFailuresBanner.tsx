import { useLiveQuery } from "dexie-react-hooks";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useSyncStatus } from "#app/sync/useSyncStatus";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import { useNow } from "#app/widgets/useNow";
import type { OpenOrderId } from "#core/db/records/salon";
import { useKitchenConfig } from "../kitchen/useKitchenConfig";
import { printFailureText } from "./printFailureRules";

/** Dishes that no kitchen knows of, because its printer failed; of one account, or of all. */
export function PrintFailuresBanner({ orderId }: { orderId?: OpenOrderId }) {
  const { storeId } = useSession();
  const { stations } = useKitchenConfig();
  const { isOnline } = useSyncStatus();
  const hasNetwork = isOnline || navigator.onLine; // the shop's own reaches printers without internet
  const { kitchenPrinting } = serviceRegistry;
  const now = useNow(5_000); // what a phone sent fails by the time alone
  const allFailures = useLiveQuery(
    () => kitchenPrinting.getFailures({ tenantId: storeId, storeId }),
    [storeId, now, isOnline],
  );
  const failures = allFailures?.filter((ticket) => !orderId || ticket.orderId === orderId) ?? [];
  const retry = useAction(async () => {
    await Promise.all(failures.map((ticket) => kitchenPrinting.retry(ticket)));
  }, "No se pudo imprimir la comanda");
  if (failures.length === 0) return null;
  return (
    <Notice
      variant="danger"
      action={
        hasNetwork && (
          <ActionButton
            label="Reintentar"
            variant="secondary"
            size="sm"
            isBusy={retry.isRunning}
            onClick={retry.run}
          />
        )
      }
    >
      {printFailureText(failures, stations, hasNetwork)}
      {retry.error && `. ${retry.error}`}
    </Notice>
  );
}
