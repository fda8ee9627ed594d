import { type Answer, failed } from "#core/answer";
import type { TenantId } from "#core/db/records/ids";
import { type BackendClient, backendClient } from "#core/device/backendClient";
import { addBusinessKey, deriveBusinessIdentity } from "#core/device/businessKeys";
import { baseDeviceIdentity, identityHeaders } from "#core/device/deviceIdentity";
import { collectDeviceInfo } from "#core/device/deviceInfo";
import { type DeviceState, writeDeviceState } from "#core/device/deviceState";
import { isNetworkFailure } from "#core/device/networkFailure";
import { accessException, accessFailure, withHeaders } from "./accessAnswers";
import { parseDeviceStatus } from "./deviceStatus";

// A manager who is signed in on a device lets it in himself.

/** Makes this device a cash register of the store, or a waiter's device. */
export async function selfApproveDevice(
  tenantId: TenantId,
  deviceName: string,
  isWaiter = false,
  backend: Pick<BackendClient, "rpc"> = backendClient,
): Promise<Answer<DeviceState>> {
  const procedure = isWaiter ? "self_approve_waiter_device" : "self_approve_device";
  try {
    const { data, error } = await backend.rpc(procedure, registration(tenantId, deviceName));
    if (error) return accessFailure(error.message);
    const deviceClass = isWaiter ? "WAITER" : "POS";
    return { ok: true, value: { ...parseDeviceStatus(data), deviceClass } };
  } catch (cause) {
    return accessException(cause);
  }
}

/**
 * Makes this device a cash register of a further business, where it has an identity of its own. The identity by which
 * the backend already knows it vouches for the new one.
 */
export async function selfApproveBusinessDevice(
  businessId: TenantId,
  tenantId: TenantId,
  deviceName: string,
  backend: Pick<BackendClient, "rpc"> = backendClient,
): Promise<Answer<DeviceState>> {
  try {
    const base = baseDeviceIdentity();
    const { deviceId, secret } = await deriveBusinessIdentity(base, businessId);
    const call = backend.rpc("self_approve_business_device", {
      ...registration(tenantId, deviceName),
      p_device_id: deviceId,
      p_secret: secret,
    });
    const { data, error } = await withHeaders(call, identityHeaders(base));
    if (error) {
      const isOffline = isNetworkFailure(error.message);
      return failed(isOffline ? "Sin conexión con la nube. Intente de nuevo." : error.message);
    }
    const state: DeviceState = { ...parseDeviceStatus(data), deviceClass: "POS" };
    addBusinessKey(businessId);
    writeDeviceState(state, businessId); // an identity of which nothing is known would close the screen until it is
    return { ok: true, value: state };
  } catch (cause) {
    return failed((cause instanceof Error && cause.message) || "No se pudo activar la caja.");
  }
}

const registration = (tenantId: TenantId, deviceName: string) => ({
  p_tenant_id: tenantId,
  p_device_name: deviceName.trim(),
  p_device_info: collectDeviceInfo(),
});
