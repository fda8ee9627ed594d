import { ApprovedRequests } from "#access/approvals/approvedRequests";
import { ShiftService } from "#cash/shiftService";
import { localDb } from "#core/db/localDatabase";
import { activeDeviceIdentity } from "#core/device/deviceIdentity";
import { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import { deviceSeries, serviceRegistry } from "../serviceRegistry";

// Not the services of the screens: what was allowed here happens whoever looks at them now.
const approvedRequests = new ApprovedRequests(localDb, {
  shifts: new ShiftService(localDb),
  saleCorrections: new SaleCorrectionService(localDb, serviceRegistry.sales, deviceSeries),
});

/** Does what was allowed to this device's people meanwhile. */
export async function applyApprovals(): Promise<void> {
  try {
    await approvedRequests.applyAll(activeDeviceIdentity().deviceId);
  } catch (error) {
    console.error("No se pudieron aplicar las aprobaciones:", error);
  }
}
