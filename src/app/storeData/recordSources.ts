/*
 * Ties each kind of store record to its Dexie table, to the call that reads it and to the rule
 * that orders it. The sources hold no rows themselves: useStoreRecords builds a StoreRecords from
 * one, which reads it whole and then follows the table. All but the sales go through inOnePiece;
 * those hand over the pieces of readSales as they come.
 */
import type { Table } from "dexie";
import { serviceRegistry } from "#app/serviceRegistry";
import { compareByName } from "#catalog/nameRules";
import { localDb } from "#core/db/localDatabase";
import { readSales } from "#core/db/readSales";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { StoreRecord, TenantId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { Sale } from "#core/db/records/sale";
import type { StockAdjustment } from "#core/db/records/stock";
import type { RecordSource } from "./storeRecords";

// Where the lists come from that the frame holds for every screen.

const { customers, inventory, sales } = serviceRegistry;

/**
 * With compare the list is sorted again after a change, so a renamed product moves to its new
 * place.
 */
export const productSource = inOnePiece<Product>(
  localDb.products,
  (storeId) => inventory.getProducts(storeId),
  { compare: compareByName },
);

export const rawMaterialSource = inOnePiece<RawMaterial>(
  localDb.rawMaterials,
  (storeId) => inventory.getRawMaterials(storeId),
  { compare: compareByName },
);

/**
 * A new adjustment goes in before the first row that is not later. Whole readings aren't sorted
 * here, so getStockAdjustments has to deliver the newest first.
 */
export const adjustmentSource = inOnePiece<StockAdjustment>(
  localDb.stockAdjustments,
  (storeId) => inventory.getStockAdjustments(storeId),
  { timeOf: ({ createdAt }) => createdAt },
);

/**
 * Neither timeOf nor compare: a new customer is appended, a changed one keeps its place.
 */
export const customerSource = inOnePiece<Customer>(localDb.customers, (storeId) =>
  customers.getCustomers(storeId),
);

export const customerPaymentSource = inOnePiece<CustomerPayment>(
  localDb.customerPayments,
  (storeId) => customers.getCustomerPayments(storeId),
  { timeOf: ({ createdAt }) => createdAt },
);

export const saleSource: RecordSource<Sale> = {
  table: localDb.sales,
  read: (storeId) => readSales(localDb, storeId),
  timeOf: ({ createdAt }) => createdAt,
  // A sale whose items are missing or empty is filled in before it enters the list.
  complete: (sale) => (sale.items?.length ? sale : sales.populateSaleItems(sale)),
};

function inOnePiece<Row extends StoreRecord>(
  table: Table<Row, string>,
  readAll: (storeId: TenantId) => Promise<Row[]>,
  order: Pick<RecordSource<Row>, "timeOf" | "compare"> = {},
): RecordSource<Row> {
  return {
    table,
    read: async function* (storeId) {
      // An empty store still yields one empty piece, which is enough to set hasFirst.
      yield await readAll(storeId);
    },
    ...order,
  };
}
