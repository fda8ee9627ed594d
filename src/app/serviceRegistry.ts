import { ApprovalsService } from "#access/approvals/approvalsService";
import { signInService } from "#access/signIn/signInService";
import { terminalService } from "#access/terminals/terminalService";
import { UserService } from "#admin/staff/userService";
import { TenantService } from "#admin/stores/tenantService";
import { AuditDataService } from "#cash/audit/auditDataService";
import { ShiftService } from "#cash/shiftService";
import { ProductImportService } from "#catalog/importCentre/productImportService";
import { CatalogPackService } from "#catalog/packs/catalogPackService";
import { ComboService } from "#combos/comboService";
import { backendClient } from "#core/device/backendClient";
import { activeDeviceIdentity } from "#core/device/deviceIdentity";
import { readDeviceState } from "#core/device/deviceState";
import { syncManager } from "#core/sync/syncManager";
import { CreditService } from "#customers/credit/creditService";
import { CustomerService } from "#customers/customerService";
import { MoneyBackService } from "#customers/moneyBack/moneyBackService";
import { CompanyBillingService } from "#einvoice/company/companyBillingService";
import { DeviceSeriesCache } from "#einvoice/deviceSeriesCache";
import { DeviceSigner } from "#einvoice/deviceSigner";
import { DocumentIssuer } from "#einvoice/documentIssuer";
import { DocumentNumbers } from "#einvoice/documentNumbers";
import { drainSunatOutbox, hasNewDocuments } from "#einvoice/sending/drainSunatOutbox";
import { SunatApiClient } from "#einvoice/sending/sunatApiClient";
import { SunatCloudStep } from "#einvoice/sending/sunatCloudStep";
import { SunatLoop } from "#einvoice/sending/sunatLoop";
import { SigningKeyStore } from "#einvoice/signingKeyStore";
import { SunatEnvironments } from "#einvoice/sunatEnvironments";
import { SalesGoalService } from "#goals/salesGoalService";
import { PlatformService } from "#platform/platformService";
import { ChargeService } from "#pos/counter/checkout/chargeService";
import { ManagerGateService } from "#pos/counter/unknownCode/managerGateService";
import { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import { SalesService } from "#pos/sales/salesService";
import { PurchaseOrderService } from "#purchasing/orders/purchaseOrderService";
import { SupplierService } from "#purchasing/suppliers/supplierService";
import { ReportService } from "#reports/reportService";
import { SalonFloorService } from "#salon/floor/salonFloorService";
import { KitchenConfigService } from "#salon/kitchen/kitchenConfigService";
import { KitchenTicketService } from "#salon/kitchen/kitchenTicketService";
import { OpenOrderService } from "#salon/orders/openOrderService";
import { SoldOutService } from "#salon/soldOut/soldOutService";
import { ServicePartPaymentService } from "#serviceOrders/outsideParts/servicePartPaymentService";
import { ServiceOrderService } from "#serviceOrders/serviceOrderService";
import { CountService } from "#stock/count/countService";
import { InventoryService } from "#stock/inventoryService";
import { KardexService } from "#stock/stockCard/kardexService";
import { TransferService } from "#stock/transfers/transferService";
import { WasteService } from "#stock/waste/wasteService";
import { businessAccess, businessDb } from "./businessDatabase";

const users = new UserService(businessDb);
export const deviceSeries = new DeviceSeriesCache(backendClient);
const sunatEnvironments = new SunatEnvironments(businessDb);
const signingKeys = new SigningKeyStore(businessDb);
/** Which register of the store this is. */
const readSeriesSlot = () => readDeviceState()?.seriesSlot;
const documentNumbers = new DocumentNumbers(
  businessDb,
  deviceSeries,
  sunatEnvironments,
  readSeriesSlot,
);

const sales = new SalesService(businessDb, documentNumbers, syncManager);
const documents = new DocumentIssuer(businessDb, sales);
const sunatApi = new SunatApiClient();
const sunatLoop = new SunatLoop(
  new SunatCloudStep(businessDb, backendClient, deviceSeries),
  () => drainSunatOutbox(businessDb, sunatApi),
  () => hasNewDocuments(businessDb),
);
const credit = new CreditService(businessDb, sales);
const customers = new CustomerService(businessDb);
const inventory = new InventoryService(businessDb);
const suppliers = new SupplierService(businessDb, () => businessAccess.isReadOnly);

/** The one instance of each domain service. Screens reach everything stored through it. */
export const serviceRegistry = {
  approvals: new ApprovalsService(businessDb, () => activeDeviceIdentity().deviceId, syncManager),
  combos: new ComboService(businessDb),
  companyBilling: new CompanyBillingService(
    backendClient,
    signingKeys,
    sunatEnvironments,
    syncManager,
  ),
  audit: new AuditDataService(businessDb),
  catalogPack: new CatalogPackService(),
  charges: new ChargeService(
    businessDb,
    sales,
    documents,
    new DeviceSigner(businessDb, signingKeys),
    sunatLoop,
  ),
  counts: new CountService(businessDb),
  credit,
  customers,
  documents,
  moneyBack: new MoneyBackService(businessDb),
  managerGate: new ManagerGateService(users, signInService),
  platform: new PlatformService(),
  purchaseOrders: new PurchaseOrderService(businessDb),
  reports: new ReportService(businessDb),
  inventory,
  kitchenConfig: new KitchenConfigService(businessDb),
  kitchenTickets: new KitchenTicketService(businessDb),
  openOrders: new OpenOrderService(businessDb, sales),
  productImport: new ProductImportService(businessDb, inventory, suppliers),
  kardex: new KardexService(businessDb),
  saleCorrections: new SaleCorrectionService(businessDb, sales, deviceSeries),
  sales,
  salonFloor: new SalonFloorService(businessDb),
  salesGoals: new SalesGoalService(businessDb),
  serviceOrders: new ServiceOrderService(businessDb, sales, credit, customers, readSeriesSlot),
  servicePartPayments: new ServicePartPaymentService(businessDb),
  shifts: new ShiftService(businessDb),
  soldOut: new SoldOutService(businessDb),
  sunatLoop,
  suppliers,
  tenants: new TenantService(businessDb, users),
  terminals: terminalService,
  transfers: new TransferService(businessDb),
  users,
  waste: new WasteService(businessDb, inventory),
};
