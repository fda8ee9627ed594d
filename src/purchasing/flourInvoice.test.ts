/*
 * Takes one purchase of flour through two routes, a scanned factura and a purchase order, down to
 * the stock, the unit cost and the line of the purchase register. Both routes end in
 * registerPurchaseReceipt and are held to the same declared amounts, so a change to the tax or
 * rounding rules of one route shows up as a difference from the other. Each test opens a database
 * of its own.
 */
import { expect, test } from "vitest";
import { openRegister, purchaseLineOf } from "#accounting/registerLineRules";
import type { PurchaseOrder } from "#core/db/records/purchase";
import { deliveredMaterials } from "../../testing/pages/delivery";
import { testProduct, testStoreId } from "../../testing/records";
import { openTestDatabase } from "../../testing/testDatabase";
import { buildReceptionLine } from "./orders/orderReceptionRules";
import { documentTotal } from "./purchaseTaxRules";
import { registerPurchaseReceipt } from "./reception/registerPurchaseReceipt";
import { buildScanReview } from "./scan/buildScanReview";
import { catalogItemKey, toCatalogItems } from "./scan/matching/catalogItemRules";
import { parseInvoiceScan } from "./scan/reading/invoiceScanRules";
import { reviewLine } from "./scan/review/reviewLineRules";
import { buildScannedReception, openedEdits, reviewBlocker } from "./scan/review/reviewRules";
import { buildScanDraft } from "./scan/scanDraftRules";

/** 100 kilos of flour for S/ 260.00, as a factura prints them: 220.34 and 39.66 of IGV. */
const paper = {
  ...{ supplierRuc: "20100047218", supplierName: "Molinos", documentType: "FACTURA" },
  ...{ series: "F001", number: "778", issueDate: "2026-12-24", currency: "PEN" },
  ...{ subtotal: "220.34", igv: "39.66", total: "260.00" },
  lines: [
    {
      ...{ description: "HARINA ESPECIAL", unit: "KGM", quantity: "100", confidence: "HIGH" },
      ...{ unitPrice: "2.2034", amount: "220.34" },
    },
  ],
};
/**
 * The base and the tax add up to the total: 220.34 + 39.66 = 260.00.
 */
const declared = { taxableBase: 220.34, igvAmount: 39.66, totalAmount: 260 };
const register = openRegister({ taxId: "20100047218" }, { year: 2026, month: 12 });

test("photographed, 100 kilos come in at S/ 2.60, and S/ 260.00 are declared", async () => {
  const db = openTestDatabase();
  // With nothing in stock, the cost expected afterwards is that of this delivery alone, 260.00 /
  // 100 = 2.60, with no share of the earlier 2.50.
  const rawMaterials = deliveredMaterials
    .filter(({ id }) => id === "flour")
    .map((flour) => ({ ...flour, currentStock: 0, costPerUnit: 2.5 }));
  await db.rawMaterials.bulkAdd(rawMaterials);
  const draft = buildScanDraft(
    { id: "scan", tenantId: testStoreId, userId: "ana" },
    { scan: parseInvoiceScan(paper), qr: null },
    new Date(),
  );
  const review = await buildScanReview(draft, { products: [], rawMaterials }, []);
  const catalog = new Map(
    toCatalogItems([], rawMaterials).map((item) => [catalogItemKey(item), item]),
  );
  const { header, lines: opened } = openedEdits(review, catalog);
  // The opened, printed and matched lines belong together by their place in the list. A place that
  // lacks the printed line or the match yields an empty list, which flatMap drops.
  const lines = opened.flatMap((saved, place) => {
    const [printed, match] = [review.scan.lines[place], review.match.lines[place]];
    return printed && match ? reviewLine(saved, printed, match, catalog) : [];
  });
  expect(reviewBlocker(header, lines)).toBeNull();

  // These three are taken out because the receipt wants them in another form: the items go in as
  // currentItems, and the printed amounts only help to work out the total. The rest is passed on
  // as it is.
  const { items, pricesWithoutIgv, printed, ...document } = buildScannedReception(
    review,
    header,
    lines,
    [],
    rawMaterials,
  );
  await registerPurchaseReceipt(db, {
    ...{ ...document, effectiveTenantId: testStoreId, currentItems: items, pricesWithoutIgv },
    invoiceTotal: documentTotal(items, pricesWithoutIgv, printed),
  });
  const stored = { currentStock: 100, costPerUnit: 2.6 };
  expect(await db.rawMaterials.get("flour")).toMatchObject(stored);
  const [receipt] = await db.purchaseReceipts.toArray();
  // Had no receipt been stored, this would be undefined and the match would fail.
  expect(receipt && purchaseLineOf(receipt, register)).toMatchObject(declared);
});

test("ordered, the same flour costs and declares the same", async () => {
  const db = openTestDatabase();
  await db.products.add(testProduct({ id: "flour", unit: "KG", currentStock: 0, costPrice: 2.5 }));
  // The order counts 100 single kilos, which are 2 sacks of 50.
  const line = {
    ...{ id: "line-flour", productId: "flour", quantity: 100, unitCostCents: 11_000 },
    ...{ packSize: 50, packLabel: "Saco x 50", suggestedUnits: 100 },
  };
  await db.purchaseOrders.add({
    ...{ id: "order", tenantId: testStoreId, storeId: testStoreId, supplierId: "molinos" },
    ...{ orderNumber: "OC-000001", status: "ORDERED", lines: [line], createdAt: "", updatedAt: "" },
  } satisfies PurchaseOrder);
  // The cost is that of one sack without IGV: 2 x 110.17 = 220.34, the base on the paper. With 18%
  // added that is 260.00, or 2.60 a kilo.
  const row = { line, productName: "Harina", packs: 2, invoiceCost: 110.17 };
  const currentItems = [buildReceptionLine(row, "KG")];
  await registerPurchaseReceipt(db, {
    ...{ effectiveTenantId: testStoreId, supplierName: "Molinos", invoiceNumber: "F001-778" },
    ...{ currentItems, pricesWithoutIgv: true, invoiceTotal: documentTotal(currentItems, true) },
    purchaseOrder: { id: "order", unitsByProduct: new Map([["flour", 100]]), priceAlerts: [] },
  });
  expect(await db.products.get("flour")).toMatchObject({ currentStock: 100, costPrice: 2.6 });
  const [receipt] = await db.purchaseReceipts.toArray();
  expect(receipt && purchaseLineOf(receipt, register)).toMatchObject(declared);
});
