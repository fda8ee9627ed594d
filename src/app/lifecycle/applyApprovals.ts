import { ApprovedRequests } from "#access/notifications/approvedRequests";
import { localDb } from "#core/db/localDatabase";
import { activeDeviceIdentity } from "#core/device/deviceIdentity";
import { serviceRegistry } from "../serviceRegistry";

const approvedRequests = new ApprovedRequests(localDb, serviceRegistry.shifts);

/** Does what was allowed to this device's people meanwhile. Answers whether there was anything. */
export async function applyApprovals(): Promise<boolean> {
  try {
    return (await approvedRequests.applyAll(activeDeviceIdentity().deviceId)) > 0;
  } catch (error) {
    console.error("No se pudieron aplicar las aprobaciones:", error);
    return false;
  }
}
