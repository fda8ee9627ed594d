import { useEffect, useEffectEvent } from "react";
import { localDb } from "#core/db/localDatabase";
import type { DeviceState } from "#core/device/deviceState";
import { fetchMissingPhotos } from "#core/sync/missingPhotos";
import { healthReporter } from "#core/sync/syncHealth";
import { syncManager } from "#core/sync/syncManager";
import type { AuthManager } from "../auth/useAuthManager";
import { serviceRegistry } from "../serviceRegistry";
import { watchTable } from "../storeData/watchTable";
import { useDataPulled } from "../sync/useDataPulled";
import { useNativeNetworkWatch } from "../sync/useNativeNetworkWatch";
import { applyApprovals } from "./applyApprovals";
import { sendWhatWaited } from "./managersWork";
import { settleAfterSync } from "./settleAfterSync";
import { startDeviceSync } from "./startDeviceSync";
import { useApprovalWatch } from "./useApprovalWatch";

export interface DataLifecycle {
  readonly auth: AuthManager;
  /** This device as it counts for the signed-in person. */
  readonly device: DeviceState;
  /** The device works for a business, or a manager entered his from here. */
  readonly mayOperate: boolean;
}

/** Keeps the data of the right business coming and going as long as the page is open. */
export function useAppDataLifecycle({ auth, device, mayOperate }: DataLifecycle): void {
  const { currentUser, currentTenantId } = auth;
  const isOwnDevice = device.status === "APPROVED";
  // Whoever runs the platform is at home in its company, and looks into one business after the other.
  const workplaceId = currentUser?.role === "SUPERADMIN" ? currentTenantId : currentUser?.tenantId;
  const syncedStoreId = mayOperate ? (isOwnDevice ? device.tenantId : workplaceId) : null;

  useNativeNetworkWatch(mayOperate);
  useForcedLogout(mayOperate || !currentUser, auth.handleForceLogout);

  useEffect(() => {
    if (!isOwnDevice) return;
    const { sunatLoop } = serviceRegistry;
    sunatLoop.start();
    healthReporter.start();
    return () => {
      sunatLoop.stop();
      healthReporter.stop();
    };
  }, [isOwnDevice]);

  const reloadTenants = useEffectEvent(auth.reloadTenants);
  useEffect(() => {
    // One effect for both cases: a business that becomes the device's own goes on without a pause.
    if (!syncedStoreId) return syncManager.stop();
    if (isOwnDevice) return startDeviceSync(syncedStoreId, () => void reloadTenants());
    syncManager.start(syncedStoreId);
    syncManager.requestCloudSync(syncedStoreId);
  }, [syncedStoreId, isOwnDevice]);

  const userId = currentUser?.id;
  useEffect(() => {
    if (userId) sendWhatWaited();
  }, [userId]);
  useApprovalWatch(syncedStoreId, currentUser);

  const settle = useEffectEvent(async () => {
    await settleAfterSync();
    await fetchMissingPhotos(localDb).catch(() => {}); // the next cycle tries again
  });
  useEffect(() => {
    if (!syncedStoreId) return;
    void settle(); // the power can have gone between a cycle and this
    return syncManager.onCycleDone(() => {
      void settle();
      // Also what a manager voided on her phone, where no loop runs.
      void serviceRegistry.sunatLoop.notifyOfNew();
    });
  }, [syncedStoreId]);

  useEffect(() => {
    if (!syncedStoreId) return;
    const { wake } = serviceRegistry.kitchenPrinting;
    wake(); // what was sent to a kitchen before the page was closed may still need paper
    return syncManager.onDataPulled(wake);
  }, [syncedStoreId]);

  useEffect(() => {
    if (!isOwnDevice) return;
    void applyApprovals(); // the page can have been closed in between
    // An administrator can answer on the very till that asked.
    return watchTable(localDb.approvalRequests, () => void applyApprovals());
  }, [isOwnDevice]);

  useDataPulled(async ({ tenantsChanged }) => {
    await applyApprovals();
    if (tenantsChanged) await auth.reloadTenants();
    await auth.refreshCurrentUser();
  });
}

/** A device that loses its approval loses its user at once. */
function useForcedLogout(mayStay: boolean, forceLogout: () => void): void {
  const leave = useEffectEvent(forceLogout);
  useEffect(() => {
    if (!mayStay) leave();
  }, [mayStay]);
}
