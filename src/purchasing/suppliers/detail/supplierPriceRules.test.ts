/*
 * Pins down which receipts count as a supplier's and how their lines become a price history. Small
 * builders make receipts whose times are plain digits, so the expected order can be read off
 * directly. The same receipts are then read as full histories and as last prices, which have to
 * agree.
 */
import { expect, test } from "vitest";
import type { PurchaseReceipt, PurchaseReceiptItem } from "#core/db/records/purchase";
import { testReceipt, testReceiptItem } from "../../../../testing/records";
import { newSupplier } from "../supplierInputRules";
import {
  isReceiptFromSupplier,
  lastSupplierPrices,
  supplierPriceHistory,
} from "./supplierPriceRules";

const ruc = "10000000006";
const acme = newSupplier("sup-1", "tenant-1", { legalName: "Acme SAC", ruc }, "2026-01");

/**
 * Without a productId nothing is spread in, so the line stands for something bought that isn't a
 * catalog product.
 */
const line = (productId: string | undefined, unitPrice: number) =>
  testReceiptItem({ ...(productId && { productId, productName: `De ${productId}` }), unitPrice });

const receipt = (createdAt: string, ...items: PurchaseReceiptItem[]) =>
  testReceipt({ createdAt, items });

// The cases follow the order of precedence: an id decides alone, even against a matching name;
// then a RUC decides over the name; the name counts only when neither is there.
test.each<[string, Partial<PurchaseReceipt>, boolean]>([
  ["its id", { supplierId: "sup-1", supplierName: "Otro nombre" }, true],
  ["another one's id, whatever the name", { supplierId: "sup-2", supplierName: "Acme SAC" }, false],
  ["the RUC", { supplierRuc: ruc, supplierName: "Otro nombre" }, true],
  ["only the name", { supplierName: "ACME" }, true],
  ["the name with another RUC", { supplierName: "ACME", supplierRuc: "20100047218" }, false],
])("a receipt with %s", (_case, fields, isFrom) => {
  expect(isReceiptFromSupplier(testReceipt(fields), acme)).toBe(isFrom);
});

test("a factura without IGV is compared as it was paid", () => {
  const receipts = [
    receipt("1", line("rice", 5.9)),
    { ...receipt("2", line("rice", 5)), pricesWithoutIgv: true },
  ];
  // With the 18 % IGV added, 5 becomes 5.9, the same as the first receipt. The two costs are
  // therefore equal after rounding, and no previousUnitCost is expected.
  expect(lastSupplierPrices(receipts).get("rice")).toEqual({ lastUnitCost: 5.9, lastAt: "2" });
});

test("prices by product, the newest purchase first, compared with the last one that was another", () => {
  // Deliberately out of time order, to prove the sorting. Receipt 3 also carries a line without a
  // product and a gift at 0, and neither may appear in the results.
  const receipts = [
    receipt("1", line("rice", 2.5), line("soap", 4)),
    receipt("3", line("rice", 2.8), line(undefined, 9), line("gift", 0)),
    receipt("2", line("rice", 2.5), line("oil", 8)),
    receipt("4", line("rice", 2.8)),
  ];
  const [rice, ...others] = supplierPriceHistory(receipts);
  expect(rice?.productName).toBe("De rice");
  expect(rice?.points.map(({ at, unitCost }) => [at, unitCost])).toEqual([
    ["4", 2.8],
    ["3", 2.8],
    ["2", 2.5],
    ["1", 2.5],
  ]);
  // Oil was last bought at "2" and soap at "1", so oil comes first although soap stands in an
  // earlier receipt of the array.
  expect(others.map(({ productId }) => productId)).toEqual(["oil", "soap"]);
  expect(lastSupplierPrices(receipts)).toEqual(
    new Map([
      ["rice", { lastUnitCost: 2.8, lastAt: "4", previousUnitCost: 2.5 }],
      ["oil", { lastUnitCost: 8, lastAt: "2" }],
      ["soap", { lastUnitCost: 4, lastAt: "1" }],
    ]),
  );
});
