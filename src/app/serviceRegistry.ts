/*
 * Builds the domain services once, when the module is first loaded, and offers them to the screens
 * in one object. Services that others depend on are made first, as constants, and passed to the
 * constructors, so that those who need the same service share one instance; the rest are made
 * inside the object. Facts that can change while the app runs, such as the device's state, the
 * connection or read-only access, are passed as functions and looked up when asked for.
 */
import { ApprovalsService } from "#access/approvals/approvalsService";
import { ManagerGateService } from "#access/approvals/managerGate/managerGateService";
import { isApprovedCaja } from "#access/deviceState/chargingRules";
import { DocumentWatch } from "#access/notifications/documentWatch";
import { signInService } from "#access/signIn/signInService";
import { terminalService } from "#access/terminals/terminalService";
import { UserService } from "#admin/staff/userService";
import { TenantService } from "#admin/stores/tenantService";
import { AuditDataService } from "#cash/audit/auditDataService";
import { ShiftService } from "#cash/shiftService";
import { ProductImportService } from "#catalog/importCentre/productImportService";
import { CatalogPackService } from "#catalog/packs/catalogPackService";
import { ComboService } from "#combos/comboService";
import { localDb } from "#core/db/localDatabase";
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
import { WaitingDocuments } from "#einvoice/sending/waitingDocuments";
import { SigningKeyStore } from "#einvoice/signingKeyStore";
import { SunatEnvironments } from "#einvoice/sunatEnvironments";
import { SalesGoalService } from "#goals/salesGoalService";
import { PlatformService } from "#platform/platformService";
import { ChargeService } from "#pos/counter/checkout/chargeService";
import { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import { SalesService } from "#pos/sales/salesService";
import { PurchaseOrderService } from "#purchasing/orders/purchaseOrderService";
import { InvoiceScanService } from "#purchasing/scan/invoiceScanService";
import { SupplierService } from "#purchasing/suppliers/supplierService";
import { ReportService } from "#reports/reportService";
import { OrderEntryService } from "#salon/account/orderEntryService";
import { PlanEditService } from "#salon/floor/editor/planEditService";
import { SalonFloorService } from "#salon/floor/salonFloorService";
import { KitchenConfigService } from "#salon/kitchen/kitchenConfigService";
import { KitchenTicketService } from "#salon/kitchen/kitchenTicketService";
import { OpenOrderService } from "#salon/orders/openOrderService";
import { ComandaPapers } from "#salon/printing/comandaPapers";
import { KitchenPrinter } from "#salon/printing/kitchenPrinter";
import { KitchenPrintService } from "#salon/printing/kitchenPrintService";
import { PhoneTickets } from "#salon/printing/phoneTickets";
import { SalonRing } from "#salon/ring/salonRing";
import { SoldOutService } from "#salon/soldOut/soldOutService";
import { ServicePartPaymentService } from "#serviceOrders/outsideParts/servicePartPaymentService";
import { ServicePhotoStore } from "#serviceOrders/photos/servicePhotoStore";
import { servicePhotoTransport } from "#serviceOrders/photos/servicePhotoTransport";
import { ServiceOrderService } from "#serviceOrders/serviceOrderService";
import { requestUnlockKey } from "#serviceOrders/unlock/requestUnlockKey";
import { UnlockKeys } from "#serviceOrders/unlock/unlockKeys";
import { CountService } from "#stock/count/countService";
import { InventoryService } from "#stock/inventoryService";
import { KardexService } from "#stock/stockCard/kardexService";
import { TransferService } from "#stock/transfers/transferService";
import { WasteService } from "#stock/waste/wasteService";
import { businessAccess, businessDb } from "./businessDatabase";

/**
 * The manager gate and the tenants service get this same instance, which the registry also offers
 * as users.
 */
const users = new UserService(businessDb);
/**
 * Exported by itself because the registry doesn't contain it. Document numbers, the cloud step,
 * sale corrections and the waiting documents all get this one cache; a second instance would be a
 * separate cache beside it.
 */
export const deviceSeries = new DeviceSeriesCache(backendClient);
/**
 * Shared by the document numbers and the company's billing setup.
 */
const sunatEnvironments = new SunatEnvironments(businessDb);
/**
 * Company billing and the signer used for charges get the same key store.
 */
const signingKeys = new SigningKeyStore(businessDb);
/** Which register of the store this is. */
const readSeriesSlot = () => readDeviceState()?.seriesSlot;
/**
 * Gets the slot as a function, since the device state may be absent or different when this module
 * loads. Without a device state the function gives undefined.
 */
const documentNumbers = new DocumentNumbers(
  businessDb,
  deviceSeries,
  sunatEnvironments,
  readSeriesSlot,
);

/**
 * Must stand above everything that takes sales: a const that is read before its own line has run
 * throws, and the whole module would fail to load.
 */
const sales = new SalesService(businessDb, documentNumbers);
const documents = new DocumentIssuer(businessDb, sales);
const sunatApi = new SunatApiClient();
/**
 * The loop gets the cloud step as an object, and the sending and the question whether there are
 * new documents as functions. These hold the database and the API client, so the loop isn't handed
 * either of them. Charges and waiting documents receive this same loop, so no second one runs
 * beside it.
 */
const sunatLoop = new SunatLoop(
  new SunatCloudStep(businessDb, backendClient, deviceSeries),
  () => drainSunatOutbox(businessDb, sunatApi),
  () => hasNewDocuments(businessDb),
);
/**
 * Made here rather than in the object below because service orders need it too, as they do
 * customers and unlockKeys.
 */
const credit = new CreditService(businessDb, sales);
const customers = new CustomerService(businessDb);
/**
 * Product import and waste work through this same instance.
 */
const inventory = new InventoryService(businessDb);
/**
 * Order entry is built on top of this one.
 */
const openOrders = new OpenOrderService(businessDb, sales);
/**
 * Also goes to the document watch.
 */
const saleCorrections = new SaleCorrectionService(businessDb, sales, deviceSeries);
const salonFloor = new SalonFloorService(businessDb);
/**
 * The arrow reads isReadOnly at each call. Passing the value itself would fix it as it was when
 * the module loaded.
 */
const suppliers = new SupplierService(businessDb, () => businessAccess.isReadOnly);
/**
 * requestUnlockKey is handed over, not called: building the registry requests no key.
 */
const unlockKeys = new UnlockKeys(businessDb, requestUnlockKey);

/**
 * An arrow, so that the identity is looked up when a service asks for it and not while this module
 * loads. Approvals, phone tickets, kitchen printing, order entry and the salon ring share it.
 */
const deviceId = () => activeDeviceIdentity().deviceId;
/**
 * One printer for both phoneTickets and kitchenPrinting; kitchenPrinting also receives
 * phoneTickets, which is why both are made before the registry.
 */
const kitchenPrinter = new KitchenPrinter();
const phoneTickets = new PhoneTickets(localDb, kitchenPrinter, {
  deviceId,
  // Gives the store's id only on a device that isApprovedCaja accepts by its status and class.
  // With no device state, or on any other device, the answer is null. The state is read anew each
  // time, so an approval that comes later counts without a reload.
  tillStoreId: () => {
    const device = readDeviceState();
    return device && isApprovedCaja(device.status, device.deviceClass) ? device.tenantId : null;
  },
  // Wrapped in a function so that nothing is asked of the sync manager until PhoneTickets calls
  // it.
  agree: () => syncManager.lookForNews(10_000),
});

/** The one instance of each domain service. Screens reach everything stored through it. */
export const serviceRegistry = {
  approvals: new ApprovalsService(businessDb, deviceId),
  comandaPapers: new ComandaPapers(businessDb),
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
  documentWatch: new DocumentWatch(businessDb, saleCorrections),
  moneyBack: new MoneyBackService(businessDb),
  managerGate: new ManagerGateService(users, signInService),
  planEdit: new PlanEditService(salonFloor),
  platform: new PlatformService(localDb),
  purchaseOrders: new PurchaseOrderService(businessDb),
  reports: new ReportService(businessDb),
  inventory,
  invoiceScans: new InvoiceScanService(businessDb),
  kitchenConfig: new KitchenConfigService(businessDb),
  kitchenPrinting: new KitchenPrintService(localDb, kitchenPrinter, phoneTickets, {
    deviceId,
    // Asks for the status at each call; a value taken here would keep the connection as it was at
    // loading.
    isOnline: () => syncManager.getStatus().isOnline,
  }),
  kitchenTickets: new KitchenTicketService(businessDb),
  openOrders,
  phoneTickets,
  orderEntry: new OrderEntryService(openOrders, deviceId),
  productImport: new ProductImportService(businessDb, inventory, suppliers),
  kardex: new KardexService(businessDb),
  saleCorrections,
  sales,
  salonFloor,
  salonRing: new SalonRing(backendClient, deviceId, syncManager),
  salesGoals: new SalesGoalService(businessDb),
  serviceOrders: new ServiceOrderService(
    businessDb,
    sales,
    credit,
    customers,
    readSeriesSlot,
    unlockKeys,
  ),
  servicePhotos: new ServicePhotoStore(businessDb, servicePhotoTransport),
  servicePartPayments: new ServicePartPaymentService(businessDb),
  shifts: new ShiftService(businessDb),
  soldOut: new SoldOutService(businessDb),
  sunatLoop,
  suppliers,
  tenants: new TenantService(businessDb, users),
  terminals: terminalService,
  transfers: new TransferService(businessDb),
  unlockKeys,
  users,
  waitingDocuments: new WaitingDocuments(businessDb, sunatLoop, deviceSeries),
  waste: new WasteService(businessDb, inventory),
};
