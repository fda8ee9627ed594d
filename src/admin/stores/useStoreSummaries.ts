import { useEffect, useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { limaDate } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { sumSoles } from "#core/db/money/soles";
import type { StoreSummary } from "./storeSummaries";

/** The stores that the person may see, the active one first. */
export function useStoreSummaries() {
  const { user, store, storeId } = useSession();
  const [attempt, setAttempt] = useState(0);
  const seesAll = user.role === "SUPERADMIN";
  const rootId = store?.parentTenantId || storeId;
  const read = useLiveQuery(async () => {
    const { tenants } = serviceRegistry;
    try {
      const stores = await (seesAll
        ? tenants.getAllStoreSummaries(storeId)
        : tenants.getChainStoreSummaries(rootId, storeId));
      return { stores, hasFailed: false };
    } catch (error) {
      console.error("Error cargando sucursales:", error);
      return { stores: [], hasFailed: true };
    }
  }, [seesAll, rootId, storeId, attempt]);
  return { ...read, retry: () => setAttempt(attempt + 1) };
}

/** What the stores sold ever; null while it is added up. A live query would add up everything again at each sale. */
export function useSalesOfAllTime(stores: readonly StoreSummary[]): Soles | null {
  const today = limaDate(Date.now());
  const key = stores.map(({ tenant }) => tenant.id).join(" ");
  const [earlier, setEarlier] = useState<{ readonly key: string; readonly sum: Soles } | null>(
    null,
  );
  useEffect(() => {
    if (!key) return;
    const over = new AbortController();
    serviceRegistry.tenants.sumSalesBefore(today, key.split(" "), over.signal).then(
      (sum) => over.signal.aborted || setEarlier({ key, sum }),
      (error) => console.error("Error sumando ventas:", error),
    );
    return () => over.abort();
  }, [key, today]);
  return earlier?.key === key
    ? sumSoles([earlier.sum, ...stores.map(({ salesToday }) => salesToday)])
    : null;
}
