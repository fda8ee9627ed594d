import type { LocalDatabase } from "#core/db/localDatabase";
import type { DeviceId, TenantId, UserId } from "#core/db/records/ids";
import { type BackendClient, backendClient } from "../device/backendClient";
import { activeDeviceIdentity } from "../device/deviceIdentity";
import { isWaiterDevice, readDeviceState } from "../device/deviceState";

/** What sync needs to know of the device on which it runs. */
export interface SyncDevice {
  readonly client: BackendClient;
  readonly deviceId: () => DeviceId;
  readonly isWaiter: () => boolean;
  /** Whose phone it is then; null when all waiters use it, undefined when the backend doesn't say. */
  readonly waiterId?: () => UserId | null | undefined;
  /** Whose till it is; null for a device that a manager uses from elsewhere. */
  readonly storeId: () => TenantId | null;
}

const thisDevice: SyncDevice = {
  client: backendClient,
  deviceId: () => activeDeviceIdentity().deviceId,
  isWaiter: isWaiterDevice,
  waiterId: () => readDeviceState()?.waiterUserId,
  storeId: () => readDeviceState()?.tenantId ?? null,
};

const otherDevices = new WeakMap<LocalDatabase, SyncDevice>();

/** The device to which a local database belongs: this one, unless it was given another. */
export const deviceOf = (db: LocalDatabase): SyncDevice => otherDevices.get(db) ?? thisDevice;

/** Lets several devices run in one process, each with a database of its own. */
export const setDeviceOf = (db: LocalDatabase, device: SyncDevice): void => {
  otherDevices.set(db, device);
};
