import { useEffect, useEffectEvent } from "react";
import type { TenantId } from "#core/db/records/ids";
import { useSyncStatus } from "./useSyncStatus";

const askOthersEveryMs = 5_000;

/**
 * What another till has done, and isn't known here yet, looks like a unit or a coin that is missing: whoever counts hears
 * of it sooner than others. Answers whether there is a connection.
 */
export function useOtherTills(storeId: TenantId): boolean {
  const { isOnline, triggerSync } = useSyncStatus(storeId);
  const ask = useEffectEvent(() => void triggerSync());
  useEffect(() => {
    const asking = setInterval(() => ask(), askOthersEveryMs);
    return () => clearInterval(asking);
  }, []);
  return isOnline;
}
