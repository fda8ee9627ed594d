import { ApprovalsService } from "#access/approvals/approvalsService";
import { TerminalService } from "#access/terminals/terminalService";
import { UserService } from "#admin/staff/userService";
import { TenantService } from "#admin/stores/tenantService";
import { ShiftService } from "#cash/shiftService";
import { localDb } from "#core/db/localDatabase";
import { backendClient } from "#core/device/backendClient";
import { activeDeviceIdentity } from "#core/device/deviceIdentity";
import { readDeviceState } from "#core/device/deviceState";
import { syncManager } from "#core/sync/syncManager";
import { CustomerService } from "#customers/customerService";
import { DeviceSeriesCache } from "#einvoice/deviceSeriesCache";
import { DeviceSigner } from "#einvoice/deviceSigner";
import { DocumentIssuer } from "#einvoice/documentIssuer";
import { DocumentNumbers } from "#einvoice/documentNumbers";
import { SunatCloudStep } from "#einvoice/sunatCloudStep";
import { SunatEnvironments } from "#einvoice/sunatEnvironments";
import { SunatLoop } from "#einvoice/sunatLoop";
import { ChargeService } from "#pos/checkout/chargeService";
import { SalesService } from "#pos/salesService";
import { InventoryService } from "#stock/inventoryService";

const users = new UserService(localDb);
const deviceSeries = new DeviceSeriesCache(backendClient);
const documentNumbers = new DocumentNumbers(
  localDb,
  deviceSeries,
  new SunatEnvironments(localDb),
  () => readDeviceState()?.seriesSlot,
);

const sales = new SalesService(localDb, documentNumbers, syncManager);
const sunatLoop = new SunatLoop(new SunatCloudStep(deviceSeries));

/** The one instance of each domain service. Screens reach everything stored through it. */
export const serviceRegistry = {
  approvals: new ApprovalsService(localDb, () => activeDeviceIdentity().deviceId, syncManager),
  charges: new ChargeService(
    localDb,
    sales,
    new DocumentIssuer(localDb),
    new DeviceSigner(localDb),
    sunatLoop,
  ),
  customers: new CustomerService(localDb),
  inventory: new InventoryService(localDb),
  sales,
  shifts: new ShiftService(localDb),
  sunatLoop,
  tenants: new TenantService(localDb, users),
  terminals: new TerminalService(localDb),
  users,
};
