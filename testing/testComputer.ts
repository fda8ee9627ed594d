import { vi } from "vitest";
import { deviceFetch, sessionStorageKey } from "#core/device/backendClient";
import { connectBackend } from "#core/device/connectBackend";
import { activeDeviceIdentity } from "#core/device/deviceIdentity";
import { setDeviceOf } from "#core/sync/syncDevice";
import { memoryStorage } from "./memoryStorage";
import { openTestDatabase } from "./testDatabase";

/**
 * The test's own computer, as the application sees it: an empty local database, and a client that speaks to a test
 * backend with this device's identity. Nobody is signed in.
 */
export function openTestComputer(backendUrl: string) {
  vi.stubGlobal("localStorage", memoryStorage());
  vi.stubGlobal("sessionStorage", memoryStorage());
  const client = connectBackend(backendUrl, "anon", {
    fetch: deviceFetch,
    auth: { storage: localStorage, storageKey: sessionStorageKey, autoRefreshToken: false },
  });
  const db = openTestDatabase();
  const deviceId = () => activeDeviceIdentity().deviceId;
  setDeviceOf(db, { client, deviceId, isWaiter: () => false, storeId: () => null });
  return { db, client };
}
