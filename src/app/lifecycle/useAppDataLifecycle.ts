import { useEffect, useEffectEvent } from "react";
import type { TenantId } from "#core/db/records/ids";
import type { DeviceState } from "#core/device/deviceState";
import { syncManager } from "#core/sync/syncManager";
import type { AuthManager } from "../auth/useAuthManager";
import { startDeviceSync } from "./startDeviceSync";

interface DataLifecycle {
  readonly auth: AuthManager;
  /** This device as it counts for the signed-in person. */
  readonly device: DeviceState;
  /** The device works for a business, or a manager entered his from here. */
  readonly mayOperate: boolean;
}

/** Keeps the data of the right business coming and going as long as the page is open. */
export function useAppDataLifecycle({ auth, device, mayOperate }: DataLifecycle): void {
  const { currentUser } = auth;
  const isOwnDevice = device.status === "APPROVED";
  const storeId = syncedStore(isOwnDevice ? device.tenantId : currentUser?.tenantId, mayOperate);

  const forceLogout = useEffectEvent(auth.handleForceLogout);
  const isSignedIn = currentUser !== null;
  useEffect(() => {
    if (!mayOperate && isSignedIn) forceLogout();
  }, [mayOperate, isSignedIn]);

  const reloadTenants = useEffectEvent(auth.reloadTenants);
  useEffect(() => {
    if (!storeId) return syncManager.stop();
    if (isOwnDevice) return startDeviceSync(storeId, () => void reloadTenants());
    syncManager.start(storeId);
    syncManager.notifyQueueChanged(storeId);
  }, [storeId, isOwnDevice]);

  const takeOverChanges = useEffectEvent(async (tenantsChanged: boolean) => {
    if (tenantsChanged) await auth.reloadTenants();
    await auth.refreshCurrentUser();
  });
  useEffect(
    () => syncManager.onDataPulled(({ tenantsChanged }) => void takeOverChanges(tenantsChanged)),
    [],
  );
}

const syncedStore = (storeId: TenantId | null | undefined, mayOperate: boolean): TenantId | null =>
  (mayOperate && storeId) || null;
