/*
 * Keeps the one request that this device has open in localStorage, so that it survives a reload;
 * saving another replaces it.
 */
import { readStoredJson, removeStored, writeStored } from "#core/device/browserStorage";
import type { PendingAccessRequest } from "./accessRequestRules";

const storageKey = "vendrix_device_access_pending_v1"; // already saved on devices

export const savePendingAccessRequest = (request: PendingAccessRequest): void =>
  writeStored("localStorage", storageKey, JSON.stringify(request));

export const clearPendingAccessRequest = (): void => removeStored("localStorage", storageKey);

export function readPendingAccessRequest(): PendingAccessRequest | null {
  const stored = (readStoredJson(storageKey) ?? {}) as Partial<Record<string, unknown>>;
  const { requestId, nonce, expiresAt, email, deviceName, deviceId, businessId } = stored;
  // Without id and nonce the backend can't be asked, and without expiry there is no countdown, so
  // such an entry counts as none. The other fields are optional or fall back to an empty text.
  if (typeof requestId !== "string" || typeof nonce !== "string" || typeof expiresAt !== "string") {
    return null;
  }
  return {
    requestId,
    nonce,
    expiresAt,
    email: typeof email === "string" ? email : "",
    deviceName: typeof deviceName === "string" ? deviceName : "",
    ...(typeof deviceId === "string" && { deviceId }),
    ...(typeof businessId === "string" && businessId && { businessId }),
  };
}
