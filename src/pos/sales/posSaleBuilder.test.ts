import { expect, test } from "vitest";
import { testProduct, testSaleItem, testStoreId } from "../../../testing/records";
import { buildSaleItems, buildSaleRecord, type SaleRecordInput } from "./posSaleBuilder";
import { saleTaxBreakdown } from "./saleTaxRules";

const now = "2026-07-01T15:00:00.000Z";
const input: SaleRecordInput = {
  saleId: "sale-1",
  targetTenantId: testStoreId,
  shiftId: "shift-1",
  cashierId: "user-1",
  cashierName: "Rosa Quispe",
  documentType: "BOLETA",
  series: "B001",
  correlative: 1,
  method: "CASH",
  now,
};

test("a line keeps what the product was when it was sold", () => {
  const pack = { id: "pack", name: "Caja", unitsPerPackage: 12, price: 50 };
  const soda = testProduct({ id: "soda", sunatProductCode: "50202306", packagings: [pack] });
  const dish = testProduct({ id: "dish", name: "Lomo saltado", price: 28, isMenuItem: true });

  const items = buildSaleItems("sale-1", [
    { product: soda, packaging: pack, quantity: 3, subtotal: 145, discount: 5 },
    { product: dish, quantity: 1, subtotal: 28, discount: 0 },
  ]);

  expect(items).toEqual([
    {
      id: expect.any(String),
      saleId: "sale-1",
      productId: "soda",
      productName: soda.name,
      quantity: 3,
      unitPrice: 50,
      subtotal: 145,
      discount: 5,
      sunatProductCode: "50202306",
      packagingId: "pack",
      packagingName: "Caja",
      unitsPerPackage: 12,
      stockUnits: 36,
    },
    {
      id: expect.any(String),
      saleId: "sale-1",
      productId: "dish",
      productName: "Lomo saltado",
      quantity: 1,
      unitPrice: 28,
      subtotal: 28,
      noStock: true,
    },
  ]);
});

test("each line is taxed on its own", () => {
  const items = ["a", "b", "c"].map((id) => testSaleItem({ id, unitPrice: 10, subtotal: 10 }));
  const sale = buildSaleRecord(input, items);

  expect(sale).toMatchObject({ subtotalAmount: 25.41, taxAmount: 4.59, totalAmount: 30 });
  expect(saleTaxBreakdown(sale)).toEqual({ base: 25.41, igv: 4.59, total: 30 });
  expect(saleTaxBreakdown({ ...sale, items: [] })).toEqual({ base: 25.42, igv: 4.58, total: 30 });
  const reduced = buildSaleRecord({ ...input, igvRate: "10.5" }, items.slice(0, 1));
  expect(reduced).toMatchObject({ igvRate: "10.5", subtotalAmount: 9.05, taxAmount: 0.95 });
});

test.each<[string, Partial<SaleRecordInput>, object]>([
  [
    "without payment lines, one for the whole total",
    { method: "MIXED", payments: [] },
    { paymentMethod: "MIXED", payments: [{ id: expect.any(String), method: "CASH", amount: 9 }] },
  ],
  [
    "in soles at a store that also takes dollars",
    {
      change: 99,
      currencyDetails: { currency: "PEN", exchangeRate: 3.75, changePEN: 1, changeUSD: 0.27 },
    },
    { currency: "PEN", exchangeRate: 3.75, changePEN: 1, changeUSD: 0.27 },
  ],
  ["without details, the change in soles", { change: 1 }, { exchangeRate: 1, changePEN: 1 }],
])("how it was paid: %s", (_case, fields, expected) => {
  expect(buildSaleRecord({ ...input, ...fields }, [testSaleItem()])).toMatchObject(expected);
});

test("a customer's document has a type only together with its number", () => {
  const recordFor = (fields: Partial<SaleRecordInput>) =>
    buildSaleRecord({ ...input, ...fields }, [testSaleItem()]);

  const numbered = recordFor({ customerDoc: "45879632" });
  expect(numbered).toMatchObject({ customerId: null, customerDocumentNumber: "45879632" });
  expect(numbered).not.toHaveProperty("customerDocumentType");
  expect(recordFor({ customerDocType: "1" })).not.toHaveProperty("customerDocumentType");
  expect(recordFor({ customerDoc: "X1", customerDocType: "7" }).customerDocumentType).toBe("7");
});
