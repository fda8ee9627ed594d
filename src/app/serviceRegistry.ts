import { ApprovalsService } from "#access/approvals/approvalsService";
import { terminalService } from "#access/terminals/terminalService";
import { UserService } from "#admin/staff/userService";
import { TenantService } from "#admin/stores/tenantService";
import { AuditDataService } from "#cash/audit/auditDataService";
import { ShiftService } from "#cash/shiftService";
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
import { ChargeService } from "#pos/counter/checkout/chargeService";
import { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import { SalesService } from "#pos/sales/salesService";
import { SupplierService } from "#purchasing/suppliers/supplierService";
import { CountService } from "#stock/count/countService";
import { InventoryService } from "#stock/inventoryService";
import { businessAccess, businessDb } from "./businessDatabase";

const users = new UserService(businessDb);
export const deviceSeries = new DeviceSeriesCache(backendClient);
const documentNumbers = new DocumentNumbers(
  businessDb,
  deviceSeries,
  new SunatEnvironments(businessDb),
  () => readDeviceState()?.seriesSlot,
);

const sales = new SalesService(businessDb, documentNumbers, syncManager);
const sunatLoop = new SunatLoop(new SunatCloudStep(deviceSeries));

/** The one instance of each domain service. Screens reach everything stored through it. */
export const serviceRegistry = {
  approvals: new ApprovalsService(businessDb, () => activeDeviceIdentity().deviceId, syncManager),
  audit: new AuditDataService(businessDb),
  charges: new ChargeService(
    businessDb,
    sales,
    new DocumentIssuer(businessDb),
    new DeviceSigner(businessDb),
    sunatLoop,
  ),
  counts: new CountService(businessDb),
  customers: new CustomerService(businessDb),
  inventory: new InventoryService(businessDb),
  saleCorrections: new SaleCorrectionService(businessDb, sales, deviceSeries),
  sales,
  shifts: new ShiftService(businessDb),
  sunatLoop,
  suppliers: new SupplierService(businessDb, () => businessAccess.isReadOnly),
  tenants: new TenantService(businessDb, users),
  terminals: terminalService,
  users,
};
