import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { activeDeviceIdentity } from "#core/device/deviceIdentity";
import { collectDeviceInfo, deviceFingerprint } from "#core/device/deviceInfo";
import type { DeviceState } from "#core/device/deviceState";
import type { Terminal } from "../terminals/cajaRules";
import { canOperateStore } from "./storeAccessRules";

/** Does somebody work here for a business that isn't the device's? Then it is no cash register for him. */
export function isOtherBusinessDevice(
  user: User | null,
  { status, tenantId }: DeviceState,
  isRemoteAdmin: boolean,
  stores: readonly Tenant[],
): boolean {
  if (status !== "APPROVED") return false;
  if (isRemoteAdmin) return true;
  if (!user || !tenantId) return false;
  const areKnown = [user.tenantId, tenantId].every((id) => stores.some((store) => store.id === id));
  return areKnown && !canOperateStore(user, tenantId, stores);
}

/** The device as the application sees it then: registered nowhere. */
export const maskForOtherBusiness = ({ deviceName, checkedAt }: DeviceState): DeviceState => ({
  status: "UNREGISTERED",
  tenantId: null,
  deviceName,
  checkedAt,
  deviceClass: null,
});

/** This device in the form in which the backend lists the business's devices. */
export const currentTerminalRecord = (state: DeviceState): Terminal => {
  const { deviceId } = activeDeviceIdentity();
  return {
    id: deviceId,
    fingerprint: deviceFingerprint(deviceId),
    deviceName: state.deviceName || "Este equipo",
    tenantId: state.tenantId,
    status: state.status === "UNREGISTERED" ? "PENDING" : state.status,
    registeredAt: "",
    approvedAt: null,
    lastSeenAt: state.checkedAt,
    deviceClass: state.deviceClass,
    ...collectDeviceInfo(),
  };
};
