import type { TenantId } from "#core/db/records/ids";
import { readStored, removeStored, writeStored } from "#core/device/browserStorage";

const storageKey = "vendrix_remote_admin_v1"; // already saved on devices

/** The business that a manager entered on this device though it is none of its own; null when there is none. */
export const remoteAdminTenantId = (): TenantId | null =>
  readStored("localStorage", storageKey) || null;

export const setRemoteAdminMarker = (tenantId: TenantId): void =>
  writeStored("localStorage", storageKey, tenantId);

export const clearRemoteAdminMarker = (): void => removeStored("localStorage", storageKey);
