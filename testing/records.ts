/*
 * Makes complete, valid-looking records, each from a function that spreads the caller's fields
 * over fixed defaults. The defaults refer to one another: the sale belongs to the shift, the
 * cashier is the test user, and the item sold is the test product. Nothing is recalculated after
 * an override, so a test that changes an amount also has to pass the amounts that depend on it.
 * The spread is shallow: passing `items` or `payments` replaces the whole list.
 */
import type { CashShift } from "#core/db/records/cashShift";
import type { Customer } from "#core/db/records/customer";
import type { Product } from "#core/db/records/product";
import type { PurchaseReceipt, PurchaseReceiptItem } from "#core/db/records/purchase";
import type { Sale, SaleItem } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import type { StoreTransfer, StoreTransferItem } from "#core/db/records/transfer";
import type { User } from "#core/db/records/user";

// Whole records for tests. A test names what it is about and leaves the rest to these.

export const testStoreId = "tenant-1";
/**
 * One fixed instant for all records, so results don't depend on the day the tests run. Tests that
 * need an order in time have to pass their own dates.
 */
const createdAt = "2026-07-01T13:00:00.000Z";

/**
 * The store's id is also the `tenantId` of the other records, so overriding `id` here cuts them
 * loose from it.
 */
export const testTenant = (fields: Partial<Tenant> = {}): Tenant => ({
  id: testStoreId,
  businessName: "PANADERIA SAN MARTIN SAC",
  tradeName: "Panadería San Martín",
  storeName: "Tienda Centro",
  taxId: "20601234567",
  businessType: "PANADERIA",
  isSandbox: false,
  createdAt,
  updatedAt: createdAt,
  ...fields,
});

/**
 * `user-1` is the cashier of `testShift` and `testSale` and the sender in `testTransfer`. A second
 * person needs an id of their own.
 */
export const testUser = (fields: Partial<User> = {}): User => ({
  id: "user-1",
  tenantId: testStoreId,
  name: "Rosa Quispe",
  email: "rosa@sanmartin.pe",
  role: "CASHIER",
  createdAt,
  ...fields,
});

/**
 * The price matches the `unitPrice` of `testSaleItem`; change both together where a test compares
 * them.
 */
export const testProduct = (fields: Partial<Product> = {}): Product => ({
  id: "product-1",
  tenantId: testStoreId,
  name: "Empanada de carne",
  category: "Bocaditos",
  price: 4.5,
  costPrice: 2.1,
  currentStock: 10,
  barcode: null,
  isProducedInHouse: true,
  unit: "UND",
  currency: "PEN",
  createdAt,
  updatedAt: createdAt,
  ...fields,
});

/**
 * With a credit limit of 0, a test about buying on credit has to pass its own.
 */
export const testCustomer = (fields: Partial<Customer> = {}): Customer => ({
  id: "customer-1",
  tenantId: testStoreId,
  name: "María Flores",
  customerType: "RETAIL",
  creditLimit: 0,
  currentBalance: 0,
  createdAt,
  updatedAt: createdAt,
  ...fields,
});

/**
 * An open shift without movements: expected cash equals the initial 100, and whatever is known
 * only after counting is null. Passing `status: "CLOSED"` changes nothing else, so a closed shift
 * also needs its `closedAt`, counts and differences.
 */
export const testShift = (fields: Partial<CashShift> = {}): CashShift => ({
  id: "shift-1",
  tenantId: testStoreId,
  terminalName: "Caja 1",
  cashierId: "user-1",
  cashierName: "Rosa Quispe",
  openedAt: createdAt,
  closedAt: null,
  status: "OPEN",
  initialCash: 100,
  initialCashUSD: 0,
  openingDenominations: null,
  previousShiftId: null,
  openingExpectedCash: null,
  openingDifference: null,
  cashSales: 0,
  yapeSales: 0,
  cardSales: 0,
  cashSalesUSD: 0,
  totalSales: 0,
  salesCount: 0,
  cashDeposits: 0,
  cashWithdrawals: 0,
  cashDepositsUSD: 0,
  cashWithdrawalsUSD: 0,
  expectedCash: 100,
  expectedCashUSD: 0,
  actualCash: null,
  actualCashUSD: null,
  difference: null,
  differenceUSD: null,
  actualYape: null,
  actualCard: null,
  yapeDifference: null,
  cardDifference: null,
  denominations: null,
  ...fields,
});

/**
 * 2 × 4.50 = 9, the total of `testSale`, which splits it at 18% into 7.63 and 1.37 of tax.
 */
export const testSaleItem = (fields: Partial<SaleItem> = {}): SaleItem => ({
  id: "item-1",
  saleId: "sale-1",
  productId: "product-1",
  productName: "Empanada de carne",
  quantity: 2,
  unitPrice: 4.5,
  subtotal: 9,
  ...fields,
});

/** Two empanadas for S/ 9.00, paid in cash. */
export const testSale = (fields: Partial<Sale> = {}): Sale => ({
  id: "sale-1",
  tenantId: testStoreId,
  shiftId: "shift-1",
  cashierId: "user-1",
  cashierName: "Rosa Quispe",
  customerId: null,
  documentType: "BOLETA",
  series: "B001",
  correlative: 1,
  subtotalAmount: 7.63,
  taxAmount: 1.37,
  totalAmount: 9,
  igvRate: "18",
  paymentMethod: "CASH",
  payments: [{ id: "payment-1", method: "CASH", amount: 9 }],
  status: "COMPLETED",
  isOfflineSynced: false,
  createdAt,
  items: [testSaleItem()],
  currency: "PEN",
  exchangeRate: 1,
  ...fields,
});

/**
 * The unit price is 29.50 / 12 rounded to four decimals, so multiplying back gives 29.4996;
 * `subtotal` holds the exact amount. It names no product: `testReceipt` adds the rice.
 */
export const testReceiptItem = (
  fields: Partial<PurchaseReceiptItem> = {},
): PurchaseReceiptItem => ({
  itemType: "PRODUCT",
  quantity: 12,
  unitPrice: 2.4583,
  subtotal: 29.5,
  unitOfMeasure: "UND",
  ...fields,
});

/** A box of rice for S/ 29.50. */
export const testReceipt = (fields: Partial<PurchaseReceipt> = {}): PurchaseReceipt => ({
  id: "receipt-1",
  tenantId: testStoreId,
  supplierName: "Los Andes",
  invoiceNumber: "F001-77",
  items: [testReceiptItem({ productId: "rice", productName: "Arroz Costal" })],
  totalAmount: 29.5,
  receivedBy: "Elena Rojas",
  createdAt,
  ...fields,
});

/**
 * What was received follows what was sent unless the test says otherwise: `{ quantitySent: 4 }`
 * gives 4 and 4, and adding `quantityReceived: 3` makes one go missing. The last spread lets that
 * explicit value win.
 */
export const testTransferItem = (fields: Partial<StoreTransferItem> = {}): StoreTransferItem => ({
  productId: "product-1",
  productName: "Empanada de carne",
  category: "Bocaditos",
  unit: "UND",
  quantitySent: 10,
  quantityReceived: fields.quantitySent ?? 10,
  costPrice: 2.1,
  ...fields,
});

/** Ten empanadas on their way to the branch. */
export const testTransfer = (fields: Partial<StoreTransfer> = {}): StoreTransfer => ({
  id: "transfer-1",
  tenantId: testStoreId,
  transferNumber: "TRF-2026-0001",
  originStoreId: testStoreId,
  originStoreName: "Tienda Centro",
  destinationStoreId: "branch",
  destinationStoreName: "Tienda Sur",
  items: [testTransferItem()],
  totalItems: 10,
  sentByUserId: "user-1",
  sentByUserName: "Rosa Quispe",
  sentAt: createdAt,
  status: "EN_TRANSITO",
  ...fields,
});
