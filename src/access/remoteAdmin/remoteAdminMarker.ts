import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { BackendClient } from "#core/device/backendClient";
import { readStored, removeStored, writeStored } from "#core/device/browserStorage";
import { sameStoreGroup } from "../deviceState/storeAccessRules";
import { signOutHosted } from "../session/hostedSession";

const storageKey = "vendrix_remote_admin_v1"; // already saved on devices

/** The business that a manager entered on this device though it is none of its own; null when there is none. */
export const remoteAdminTenantId = (): TenantId | null =>
  readStored("localStorage", storageKey) || null;

export const setRemoteAdminMarker = (tenantId: TenantId): void =>
  writeStored("localStorage", storageKey, tenantId);

export const clearRemoteAdminMarker = (): void => removeStored("localStorage", storageKey);

/** The manager works from afar no more. */
export function leaveBusiness(client?: Pick<BackendClient, "auth">): void {
  clearRemoteAdminMarker();
  signOutHosted(client);
}

/** Does the device belong to the same business? */
export async function isDeviceOwnBusiness(
  tenantId: TenantId,
  deviceTenantId: TenantId | null,
  db: LocalDatabase = localDb,
): Promise<boolean> {
  if (!deviceTenantId) return false;
  return sameStoreGroup(tenantId, deviceTenantId, await db.tenants.toArray());
}
