/*
 * Runs countReceivedOrders against a test database. A case stores one order as a till knows it,
 * stores receipts that arrived for it with their arrival notes, and compares the whole order
 * afterwards. The builders below share the product "oil" and the order id "po-1", which is what
 * ties receipts to the order and its line.
 */
import { expect, test } from "vitest";
import { arrivalNotes } from "#core/db/arrivedRecords";
import { toCents } from "#core/db/money/cents";
import type { PurchaseOrder, PurchaseReceipt } from "#core/db/records/purchase";
import { testStoreId } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { countReceivedOrders } from "./receivedOrders";

/**
 * The hour isn't padded, so it needs two digits: the rules compare times as text.
 */
const at = (hour: number) => `2026-12-24T${hour}:00:00.000Z`;

/** 12 bottles of oil, ordered at 10. */
const order = (fields: Partial<PurchaseOrder> = {}): PurchaseOrder => ({
  id: "po-1",
  tenantId: testStoreId,
  storeId: testStoreId,
  supplierId: "supplier-1",
  orderNumber: "OC-000001",
  status: "ORDERED",
  lines: [orderedOil],
  createdAt: at(10),
  updatedAt: at(10),
  ...fields,
});
/**
 * The order builder above reads this only when it is called, so it may stand below it.
 */
const orderedOil = {
  id: "line-oil",
  productId: "oil",
  quantity: 12,
  unitCostCents: toCents(8),
  packSize: 1,
  packLabel: "UND",
  suggestedUnits: 12,
};

const receipt = (hour: number, quantity: number): PurchaseReceipt => ({
  id: `receipt-${hour}`,
  tenantId: testStoreId,
  supplierName: "Molino",
  invoiceNumber: `F001-${hour}`,
  items: [
    {
      itemType: "PRODUCT",
      productId: "oil",
      quantity,
      unitPrice: 8,
      subtotal: 8 * quantity,
      unitOfMeasure: "UND",
    },
  ],
  totalAmount: 8 * quantity,
  receivedBy: "Elena Rojas",
  createdAt: at(hour),
  purchaseOrderId: "po-1",
});

const received = (units: number) => [{ ...orderedOil, receivedQuantity: units }];

// A row holds the name, the order before, the receipts and the order after. Too much delivered
// adds up beyond the 12 ordered: 12 + 8 = 20. Where 9 are counted and the receipts say 4, the 9
// stay.
test.each<[string, Partial<PurchaseOrder>, PurchaseReceipt[], Partial<PurchaseOrder>]>([
  [
    "two tills that each received half",
    { status: "PARTIAL", lines: received(6), updatedAt: at(11) },
    [receipt(12, 6), receipt(11, 6)],
    { status: "RECEIVED", lines: received(12), receivedAt: at(12), updatedAt: at(12) },
  ],
  [
    "two deliveries of which one was too much",
    { status: "RECEIVED", lines: received(12), receivedAt: at(11), updatedAt: at(11) },
    [receipt(11, 12), receipt(12, 8)],
    { status: "RECEIVED", lines: received(20), receivedAt: at(12), updatedAt: at(12) },
  ],
  [
    "a receipt that is still on its way",
    { status: "PARTIAL", lines: received(9), updatedAt: at(12) },
    [receipt(11, 4)],
    { status: "PARTIAL", lines: received(9), updatedAt: at(12) },
  ],
  [
    "an order that was cancelled meanwhile",
    { status: "CANCELLED" },
    [receipt(11, 12)],
    { status: "CANCELLED", lines: received(12), updatedAt: at(11) },
  ],
])("an order follows its receipts: %s", async (_case, known, receipts, expected) => {
  const db = openTestDatabase();
  await db.purchaseOrders.add(order(known));
  await db.purchaseReceipts.bulkAdd(receipts);
  await db.appMeta.bulkPut(arrivalNotes("purchaseReceipts", receipts as never));

  await countReceivedOrders(db);
  expect(await db.purchaseOrders.get("po-1")).toEqual(order(expected));
  // No note may be left, also where the order came out unchanged.
  expect(await db.appMeta.count()).toBe(0);
});
