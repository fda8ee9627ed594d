import type { IsoTime, TenantId, UserId } from "#core/db/records/ids";
import { readStoredJson, removeStored, writeStored } from "./browserStorage";
import { listBusinessKeys } from "./businessKeys";
import { activeDeviceBusinessId } from "./deviceIdentity";

/** What the backend last said about this device. */
export interface DeviceState {
  readonly status: DeviceStatus;
  readonly tenantId: TenantId | null;
  /** The main store of that one's business. */
  readonly businessId?: TenantId;
  readonly deviceName: string;
  readonly checkedAt: IsoTime;
  /** Chooses the letters of the till's documents. */
  readonly seriesSlot?: number;
  readonly deviceClass: DeviceClass | null;
  /** Whose phone a waiters' one is; null when all of them use it. A backend of before doesn't say. */
  readonly waiterUserId?: UserId | null;
}

export type DeviceStatus = "UNREGISTERED" | "PENDING" | "APPROVED" | "SUSPENDED" | "REVOKED";

export type DeviceClass = "POS" | "WAITER";

// Already saved on devices.
const baseKey = "vendrix_device_state_v1";
const businessKey = (businessId: TenantId) => `vendrix_device_business_state_v1:${businessId}`;

const keyFor = (businessId: TenantId | null): string =>
  businessId ? businessKey(businessId) : baseKey;

/** The last known state of the identity in use, or null. */
export const readDeviceState = (): DeviceState | null =>
  readBusinessDeviceState(activeDeviceBusinessId());

/** The same for the identity that the device has in a business; null stands for its base identity. */
export const readBusinessDeviceState = (businessId: TenantId | null): DeviceState | null =>
  parseState(readStoredJson(keyFor(businessId)));

/**
 * The business whose identity the device uses while nobody works here. Null for its base identity, unless that one was
 * taken off its business's list and another business still counts on the device.
 */
export function waitingBusinessId(): TenantId | null {
  if (readBusinessDeviceState(null)?.status !== "UNREGISTERED") return null;
  const isApproved = (id: TenantId) => readBusinessDeviceState(id)?.status === "APPROVED";
  return listBusinessKeys().find(isApproved) ?? null;
}

export const writeDeviceState = (state: DeviceState, businessId = activeDeviceBusinessId()): void =>
  writeStored("localStorage", keyFor(businessId), JSON.stringify(state));

/** For a device that gets another identity, before its business keys go. */
export function forgetDeviceStates(): void {
  for (const key of [baseKey, ...listBusinessKeys().map(businessKey)]) {
    removeStored("localStorage", key);
  }
}

export const cachedDeviceClass = (): DeviceClass | null => readDeviceState()?.deviceClass ?? null;

/** A device of the business itself. Others work with what their manager may. */
export const isOwnDevice = (): boolean => readDeviceState()?.status === "APPROVED";

/** A waiter's phone keeps and sends only part of the business's records. */
export const isWaiterDevice = (): boolean => cachedDeviceClass() === "WAITER";

/** As it came from the backend or from storage. */
export const waiterOfDevice = (value: unknown): Pick<DeviceState, "waiterUserId"> =>
  typeof value === "string" || value === null ? { waiterUserId: value } : {};

function parseState(value: unknown): DeviceState | null {
  const stored = (value ?? {}) as Record<string, unknown>;
  const { status, tenantId, businessId, deviceName, checkedAt, seriesSlot, deviceClass } = stored;
  if (typeof status !== "string" || typeof checkedAt !== "string") return null;
  return {
    status: status as DeviceStatus, // a status that a newer backend adds allows nothing
    tenantId: typeof tenantId === "string" ? tenantId : null,
    ...(typeof businessId === "string" && { businessId }),
    deviceName: typeof deviceName === "string" ? deviceName : "",
    checkedAt,
    ...(typeof seriesSlot === "number" && { seriesSlot }),
    deviceClass: typeof deviceClass === "string" ? (deviceClass as DeviceClass) : null,
    ...waiterOfDevice(stored.waiterUserId),
  };
}
