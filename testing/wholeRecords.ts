import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import type { Product } from "#core/db/records/product";
import type {
  DiningArea,
  DiningTable,
  FloorDecor,
  KitchenTicket,
  ModifierGroup,
  OpenOrder,
  OrderEvent,
  OrderLine,
  SoldOutItem,
  Station,
} from "#core/db/records/salon";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { testProduct, testStoreId, testTenant, testUser } from "./records";
import { salonScope, testOrder, testOrderLine, testStation, testTable } from "./salonRecords";

// Records with every field that theirs can have: one that is new doesn't compile until it stands here, too.

const at = "2026-07-01T18:00:00.000Z";
const saleWindow = {
  ...{ validFrom: "2026-07-01", validTo: null, days: [1] },
  hours: { from: "08:00", to: "12:00" },
};
const salonRecord = { ...salonScope, updatedAt: at };
const place = { x: 0, y: 0, w: 2, h: 2, rotation: 0 };

const tenant: Required<Tenant> = {
  ...testTenant(),
  ...{ tradeName: "San Martín", storeName: "Centro", appName: "Pan", taxId: "20601234567" },
  ...{ parentTenantId: null, isBranch: false, isSandbox: false },
  ...{ address: "Jr. Lima 1", city: "Lima", phone: "987654321" },
  ...{ ticketSlogan: "Pan caliente", ticketFooter: "Gracias", paperWidth: "80mm" },
  ...{ logoUrl: "data:,", brandColor: "amber", currencySymbol: "S/" },
  ...{ businessType: "RESTAURANTE", activeModules: ["POS"] },
  igvSchedule: [{ validFrom: "2026-01-01", validUntil: null, rate: "10.5" }],
  ...{ sunatEnvironment: "BETA", sunatBillingMode: "LIVE" },
  sunatCertificateExpiresAt: at,
  ...{ enableDualCurrency: true, exchangeRateBuy: 3.7, exchangeRateSell: 3.8 },
  ...{ negativeStockPolicy: "BLOCK", negativeStockAlertDays: 3, creditOverdueDays: 30 },
  cashierPermissions: { CANCEL_SALE: "APPROVAL" },
  ...{ voidCodeSecret: "a1b2", voidCodeIssuedBy: "boss", voidCodeIssuedByName: "Elena" },
  voidCodeIssuedAt: at,
  ...{ kitchenDelivery: "SCREEN", sendsToKitchen: true },
  serviceSettings: { unclaimedDays: 30, abandonDays: 90 },
  comboEvents: [{ id: "event", name: "Fiestas", date: "07-28", kind: "FIESTA" }],
};

const user: Required<User> = {
  ...testUser(),
  ...{ passwordHash: "hash", salt: "salt", waiterPinHash: "pin", waiterPinSalt: "salt" },
  ...{ allowedModules: ["POS"], storeIds: [testStoreId], avatarUrl: "data:," },
  activeSession: { id: "session", startedAt: at, deviceName: "Caja" },
  updatedAt: at,
};

const product: Required<Product> = {
  ...testProduct(),
  lastCount: { id: "count", at, stock: 12 },
  ...{ restockedAt: at, openingStock: 5, openingCost: 2, imageUrl: "photo" },
  costCorrections: [{ at, unitCost: 2.5 }],
  ...{ brand: "Gloria", supplierId: "supplier", technicalSpecs: "Con ají" },
  ...{ warehouseLocation: "A-1", priceUSD: 1.2, conversionFactor: 1 },
  ...{ allowFractionalSale: false, sunatProductCode: "50192100" },
  packagings: [{ id: "six", name: "Six pack", unitsPerPackage: 6, price: 25 }],
  ...{ saleMode: "QUANTITY", isMenuItem: true },
  combo: {
    ...saleWindow,
    ...{ type: "VIRTUAL", sku: "DUO", isActive: true, createdBy: "boss" },
    components: [{ productId: "bread", quantity: 2 }],
  },
  promo: { ...saleWindow, price: 4, isActive: true },
};

const approvalRequest: Required<ApprovalRequest> = {
  ...{ id: "request", tenantId: testStoreId, action: "CANCEL_SALE", payload: { saleId: "sale-1" } },
  ...{ summary: "Anular B001-1", reason: "Error", status: "FAILED" },
  ...{ requestedById: "user-1", requestedByName: "Rosa", requestedAt: at },
  ...{ terminalId: "till-1", deviceId: "till-1" },
  ...{ decidedById: "boss", decidedByName: "Elena", decidedAt: at, decisionNote: "Ya" },
  ...{ appliedAt: at, applyError: "La venta ya fue anulada" },
};

const area: Required<DiningArea> = {
  ...salonRecord,
  ...{ id: "area-1", name: "Terraza", sortOrder: 1, active: true },
};

const table: Required<DiningTable> = {
  ...testTable(),
  seatsBySide: { top: 1, bottom: 1, left: 1, right: 1 },
  joinGroupId: "joined",
};

const decor: Required<FloorDecor> = {
  ...{ ...salonRecord, ...place, id: "door", areaId: "area-1" },
  ...{ kind: "DOOR", text: "Entrada", active: true },
};

const station: Required<Station> = {
  ...testStation(),
  ...{ printerTarget: "10.0.0.50:9100", backupStationId: "bar" },
};

const modifierGroup: Required<ModifierGroup> = {
  ...{ ...salonRecord, id: "sauces", name: "Salsas", min: 0, max: 2, active: true },
  options: [{ id: "aji", name: "Ají", priceDeltaCents: 0 }],
  ...{ categories: ["Parrillas"], productIds: ["product-1"] },
};

const order: Required<OpenOrder> = {
  ...testOrder(),
  ...{ tableId: "table-4", customerId: "customer-1", note: "Cumpleaños", orderNumber: 1 },
  ...{ closedAt: at, reopenedAt: at, mergedInto: "order-2", mergedBy: "waiter-1" },
  ...{ waiterName: "Lucía", mergedByName: "Lucía" },
};

const line: Required<OrderLine> = {
  ...testOrderLine(),
  productName: "Pan",
  ...{ note: "Sin sal", seat: 1, stationId: "grill", noKitchen: true, isDish: true },
  ...{ packagingId: "six", packagingName: "Six pack", unitsPerPackage: 6 },
  comboParts: [{ productId: "bread", name: "Pan", quantity: 2 }],
  ...{ sentAt: at, replacesLineId: "line-0", replacedQuantity: 2 },
  ...{ saleId: "sale-1", extraSaleIds: ["sale-2"], releasedSaleIds: ["sale-3"] },
  ...{ voidedAt: at, voidedBy: "waiter-1", voidReason: "Error", voidAuthorizedBy: "boss" },
  ...{ voidedByName: "Lucía", voidAuthorizedByName: "Rosa" },
};

const event: Required<OrderEvent> = {
  ...{ ...salonRecord, id: "event", orderId: "order-1", kind: "MOVE_TABLE", at },
  ...{ actorId: "waiter-1", payload: { to: "table-5" } },
};

const ticket: Required<KitchenTicket> = {
  ...{ ...salonRecord, id: "ticket", orderId: "order-1", stationId: "grill", lineIds: ["line-1"] },
  ...{ label: "Mesa 4", sentBy: "waiter-1", deviceId: "till-1", sentAt: at, seq: 1, kind: "VOID" },
  ...{ printFailures: 1, lastPrintError: "Sin papel", printedAt: at, ackedAt: at },
  ...{ readyLineIds: ["line-1"], dismissedAt: at },
};

const soldOut: Required<SoldOutItem> = {
  ...{ ...salonRecord, id: "sold-out", productId: "product-1", soldOut: true },
  changedBy: "waiter-1",
};

/** One of each kind that a restaurant's people share, by the name of its table. */
export const wholeRecords = {
  tenants: tenant,
  users: user,
  products: product,
  approvalRequests: approvalRequest,
  diningAreas: area,
  diningTables: table,
  floorDecor: decor,
  stations: station,
  modifierGroups: modifierGroup,
  openOrders: order,
  orderLines: line,
  orderEvents: event,
  kitchenTickets: ticket,
  soldOutItems: soldOut,
};
