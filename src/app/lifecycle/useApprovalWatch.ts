import { useEffect, useEffectEvent } from "react";
import { isAdminUser } from "#admin/staff/roleRules";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { storeGroupIds } from "#core/db/storeGroup";
import { activeDeviceIdentity } from "#core/device/deviceIdentity";
import { hasApprovalNews } from "#core/sync/approvalNews";
import { syncManager } from "#core/sync/syncManager";

const askAsRequesterMs = 2_000;
const askAsAdministratorMs = 5_000;
/** Nobody stands at the till any longer. From then on the usual cycles bring the answer. */
const longestWaitMs = 1_800_000;

/** Brings requests and their answers at once: a customer stands there. */
export function useApprovalWatch(storeId: TenantId | null | undefined, user: User | null): void {
  const waits = useLiveQuery(hasOpenRequest, []) ?? false;
  const askEveryMs = waits ? askAsRequesterMs : isAdminUser(user) ? askAsAdministratorMs : null;

  const ask = useEffectEvent(async () => {
    if (!storeId || !syncManager.getStatus().isOnline) return;
    if (waits ? !(await hasOpenRequest()) : document.visibilityState !== "visible") return;
    const storeIds = await storeGroupIds(localDb, storeId);
    if (await hasApprovalNews(localDb, storeIds)) syncManager.requestCloudSync();
  });
  useEffect(() => {
    if (askEveryMs === null) return;
    let isAsking = false;
    const timer = setInterval(async () => {
      if (isAsking) return;
      isAsking = true;
      await ask().catch(() => {}); // it asks again
      isAsking = false;
    }, askEveryMs);
    return () => clearInterval(timer);
  }, [askEveryMs]);
}

/** Does this device wait for an administrator's answer? */
async function hasOpenRequest(): Promise<boolean> {
  const { deviceId } = activeDeviceIdentity();
  const since = new Date(Date.now() - longestWaitMs).toISOString();
  const open = localDb.approvalRequests
    .where("status")
    .equals("PENDING")
    .and((request) => request.deviceId === deviceId && request.requestedAt > since);
  return (await open.count()) > 0;
}
