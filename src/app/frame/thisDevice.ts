import type { DeviceStateControls } from "#access/deviceState/useDeviceState";
import type { TenantId } from "#core/db/records/ids";
import type { DeviceState } from "#core/device/deviceState";

/** The device in the eyes of the signed-in person. */
export interface ThisDevice {
  /** Registered nowhere when the device belongs to another business than his. */
  readonly state: DeviceState;
  readonly isOtherBusiness: boolean;
  /** The business that he works for, where it is known here. */
  readonly businessId: TenantId | null;
  /** The device as the backend knows it, whoever is signed in. */
  readonly registration: DeviceStateControls;
}
