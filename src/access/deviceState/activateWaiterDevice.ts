/*
 * Approves the device for the current store through selfApproveDevice, then hands the resulting
 * state to the caller's handler. Expected refusals come back as text to show.
 */
import type { TenantId } from "#core/db/records/ids";
import { collectDeviceInfo } from "#core/device/deviceInfo";
import type { DeviceState } from "#core/device/deviceState";
import { defaultDeviceName } from "../deviceAccess/deviceScreenRules";
import { selfApproveDevice } from "../deviceAccess/selfApproval";

interface ThisDevice {
  readonly deviceState: DeviceState;
  readonly handleAccessGranted: (state: DeviceState) => Promise<void>;
}

/** Makes this device a waiter's. Answers why it couldn't, or null. */
export async function activateWaiterDevice(
  currentStoreId: TenantId | null,
  { deviceState, handleAccessGranted }: ThisDevice,
): Promise<string | null> {
  if (!currentStoreId) return "Seleccione el negocio antes de activar el equipo.";
  // An empty stored name also falls back to the default, because of the || operator.
  const name = deviceState.deviceName || defaultDeviceName(collectDeviceInfo());
  const answer = await selfApproveDevice(currentStoreId, name, true);
  if (!answer.ok) return answer.error;
  // Awaited so that null is answered after the new state was taken over; a rejection here reaches
  // the caller as an exception, not as text.
  await handleAccessGranted(answer.value);
  return null;
}
