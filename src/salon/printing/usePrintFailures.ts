import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useSyncStatus } from "#app/sync/useSyncStatus";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { useNow } from "#app/widgets/useNow";
import type { KitchenTicket } from "#core/db/records/salon";

const nothingFailed: readonly KitchenTicket[] = [];

/** The dishes that no kitchen knows of, because its printer failed. */
export function usePrintFailures(): readonly KitchenTicket[] {
  const { storeId } = useSession();
  const { isOnline } = useSyncStatus();
  const now = useNow(5_000); // what a phone sent fails by the time alone
  const failures = useLiveQuery(
    () => serviceRegistry.kitchenPrinting.getFailures({ tenantId: storeId, storeId }),
    [storeId, now, isOnline],
  );
  return failures ?? nothingFailed;
}
