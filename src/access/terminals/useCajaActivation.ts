import { canManageTerminals, cannotManageTerminals } from "#admin/modules/modulePermissionRules";
import { showToast } from "#app/widgets/toasts";
import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { addBusinessKey } from "#core/device/businessKeys";
import { activeDeviceBusinessId } from "#core/device/deviceIdentity";
import { collectDeviceInfo } from "#core/device/deviceInfo";
import { type DeviceState, writeDeviceState } from "#core/device/deviceState";
import { defaultDeviceName } from "../deviceAccess/deviceScreenRules";
import { selfApproveBusinessDevice, selfApproveDevice } from "../deviceAccess/selfApproval";
import { useDeviceAccessRequest } from "../deviceAccess/useDeviceAccessRequest";
import type { DeviceStateControls } from "../deviceState/useDeviceState";

interface CajaActivationInput {
  user: User;
  currentStoreId: TenantId | null;
  device: Pick<DeviceStateControls, "deviceState" | "handleAccessGranted" | "selectBusiness">;
  /** The business in which he works, where it is known. */
  businessId: TenantId | null;
  /** This device is another business's. */
  isOtherBusiness: boolean;
}

/** What can be made of this device, and by whom. Each way answers why it couldn't, or null. */
export function useCajaActivation(input: CajaActivationInput) {
  const { user, currentStoreId, device, businessId, isOtherBusiness } = input;
  const { status, deviceName } = device.deviceState;
  const isBlocked = currentStoreId !== null && (isOtherBusiness || status !== "APPROVED");
  const ownName = isOtherBusiness ? "" : deviceName;
  const name = ownName || defaultDeviceName(collectDeviceInfo());

  async function activate(storeId: TenantId): Promise<string | null> {
    const hasOwnIdentity =
      businessId !== null && (isOtherBusiness || activeDeviceBusinessId() === businessId);
    const answer = hasOwnIdentity
      ? await selfApproveBusinessDevice(businessId, storeId, name)
      : await selfApproveDevice(storeId, name);
    if (!answer.ok) return answer.error;
    if (hasOwnIdentity) await device.selectBusiness(businessId);
    await device.handleAccessGranted(answer.value);
    return null;
  }

  /** An administrator said yes. The request can be one for another business, made before somebody signed in. */
  async function takeAccess(state: DeviceState, grantedIn: TenantId | null): Promise<void> {
    if (grantedIn) {
      addBusinessKey(grantedIn);
      writeDeviceState(state, grantedIn);
    }
    if (grantedIn && grantedIn === businessId) await device.selectBusiness(grantedIn);
    if (grantedIn !== activeDeviceBusinessId()) return;
    await device.handleAccessGranted(state);
    showToast("Un administrador activó este equipo.", "SUCCESS", 6000);
  }
  const request = useDeviceAccessRequest(takeAccess);

  return {
    isBlocked,
    isNoticeSent: request.pending !== null,
    /** How the last notice ended, when it wasn't with a yes. */
    noticeOutcome: request.notice,
    canSelfApprove: isBlocked && canManageTerminals(user),
    // Whoever runs the platform only looks in.
    canSendNotice: isBlocked && user.role !== "SUPERADMIN" && cannotManageTerminals(user),
    selfApprove: async (): Promise<string | null> =>
      currentStoreId ? activate(currentStoreId) : "Seleccione el negocio antes de activar la caja.",
    async activateAsWaiterDevice(): Promise<string | null> {
      if (!currentStoreId) return "Seleccione el negocio antes de activar el equipo.";
      const answer = await selfApproveDevice(currentStoreId, name, true);
      if (answer.ok) await device.handleAccessGranted(answer.value);
      return answer.ok ? null : answer.error;
    },
    sendNotice: () => request.notify(user.email, name),
  };
}

export type CajaActivation = ReturnType<typeof useCajaActivation>;
