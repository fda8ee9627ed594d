import { useEffect } from "react";
import { isAdminUser } from "#admin/staff/roleRules";
import { chainStoreIds } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";

const everyMs = 60 * 60_000;
/** What other devices did meanwhile is here by then. */
const firstAfterMs = 10_000;

/**
 * Looks once an hour for documents that need somebody, where an administrator works. `isQuiet`: nothing that people
 * wait for is still being read.
 */
export function useDocumentWatch(isQuiet: boolean): void {
  const { user, storeId, stores } = useSession();
  const isWatching = isQuiet && isAdminUser(user);
  const storeIds = chainStoreIds(storeId, stores).join();

  useEffect(() => {
    if (!isWatching) return;
    const stop = new AbortController();
    const look = () =>
      serviceRegistry.documentWatch
        .look(storeIds.split(","), stop.signal)
        .catch((error: unknown) => console.error("[comprobantes]", error));
    const first = setTimeout(look, firstAfterMs);
    const timer = setInterval(look, everyMs);
    return () => {
      stop.abort();
      clearTimeout(first);
      clearInterval(timer);
    };
  }, [isWatching, storeIds]);
}
