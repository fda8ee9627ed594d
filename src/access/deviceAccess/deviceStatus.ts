import { type BackendClient, backendClient } from "#core/device/backendClient";
import type { DeviceHeaders } from "#core/device/deviceIdentity";
import {
  type DeviceClass,
  type DeviceState,
  type DeviceStatus,
  waiterOfDevice,
} from "#core/device/deviceState";
import { withHeaders } from "./accessAnswers";
import { retryWithJitter } from "./retryWithJitter";

/** What the backend says about this device, or null when it doesn't answer in time. */
export async function fetchDeviceStatus(
  timeLimitMs = 8000,
  headers?: DeviceHeaders,
  backend: Pick<BackendClient, "rpc"> = backendClient,
): Promise<DeviceState | null> {
  const silence = new AbortController();
  const timer = setTimeout(() => silence.abort(), timeLimitMs);
  try {
    const call = withHeaders(backend.rpc("get_device_status"), headers);
    const { data, error } = await call.abortSignal(silence.signal);
    return error ? null : parseDeviceStatus(data);
  } catch {
    return null;
  } finally {
    clearTimeout(timer);
  }
}

/** Gives a backend that is just starting, or a weak connection, some time. */
export const getDeviceStatusWithRetry = (): Promise<DeviceState | null> =>
  retryWithJitter(fetchDeviceStatus, {
    delaysMs: [1500, 4000, 8000],
    shouldContinue: () => globalThis.navigator?.onLine !== false,
  });

/** The state in an answer's first row. Without a row the backend doesn't know this device. */
export function parseDeviceStatus(answer: unknown): DeviceState {
  const row: unknown = Array.isArray(answer) ? answer[0] : answer;
  const checkedAt = new Date().toISOString();
  if (typeof row !== "object" || row === null) return { ...unregisteredDeviceState(), checkedAt };

  const { status, tenant_id, business_id, device_name, series_slot, device_class, waiter_user_id } =
    row as Row;
  return {
    status: status as DeviceStatus, // a status that a newer backend adds allows nothing
    tenantId: typeof tenant_id === "string" ? tenant_id : null,
    ...(typeof business_id === "string" && { businessId: business_id }),
    deviceName: typeof device_name === "string" ? device_name : "",
    checkedAt,
    ...(typeof series_slot === "number" && { seriesSlot: series_slot }),
    deviceClass: typeof device_class === "string" ? (device_class as DeviceClass) : null,
    ...waiterOfDevice(waiter_user_id),
  };
}

type Row = Readonly<Record<string, unknown>>;

export const unregisteredDeviceState = (): DeviceState => ({
  status: "UNREGISTERED",
  tenantId: null,
  deviceName: "",
  checkedAt: new Date().toISOString(),
  deviceClass: null,
});
