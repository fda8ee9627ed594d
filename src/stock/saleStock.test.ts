import { expect, test } from "vitest";
import type { Combo, Product } from "#core/db/records/product";
import type { SaleItem } from "#core/db/records/sale";
import { testProduct, testSaleItem, testStoreId } from "../../testing/records";
import { openTestDatabase } from "../../testing/testDatabase";
import { checkAndDecrementStock, expandComboSaleLines } from "./saleStock";

async function openStock(...products: readonly Product[]) {
  const db = openTestDatabase();
  await db.products.bulkAdd(products);

  return {
    stockOf: async (id: string) => (await db.products.get(id))?.currentStock,
    expand: (lines: readonly SaleItem[]) => expandComboSaleLines(db, testStoreId, lines),
    /** As a sale does it: all or nothing. */
    sell: (lines: readonly SaleItem[], steps = { checks: true, decrements: true }) =>
      db.transaction("rw", db.products, async () => {
        const expanded = await expandComboSaleLines(db, testStoreId, lines);
        await checkAndDecrementStock(db, testStoreId, expanded, steps);
      }),
  };
}

const comboOf = (type: Combo["type"]): Combo => ({
  type,
  components: [
    { productId: "bread", quantity: 1.5 },
    { productId: "soup", quantity: 1 },
    { productId: "gone", quantity: 1 },
  ],
  sku: "DES",
  isActive: true,
  createdBy: "user-1",
  validFrom: null,
  validTo: null,
});
const bread = testProduct({ id: "bread", name: "Pan" });
const soup = testProduct({ id: "soup", name: "Sopa", isMenuItem: true });

test("a combo line is followed by what it is made of, and expanding again changes nothing", async () => {
  const menu = testProduct({ id: "menu", combo: comboOf("VIRTUAL") });
  const { expand } = await openStock(bread, soup, menu);
  const line = testSaleItem({ productId: "menu", quantity: 2 });

  const expanded = await expand([line, testSaleItem({ id: "other", productId: "bread" })]);
  const component = {
    id: expect.any(String),
    saleId: "sale-1",
    unitPrice: 0,
    subtotal: 0,
    comboParentId: "item-1",
    comboType: "VIRTUAL",
  };
  expect(expanded).toEqual([
    { ...line, comboType: "VIRTUAL", unitCost: 2.1 },
    { ...component, productId: "bread", productName: "Pan", quantity: 3 },
    { ...component, productId: "soup", productName: "Sopa", quantity: 2, noStock: true },
    { ...component, productId: "gone", productName: "Componente", quantity: 2 },
    testSaleItem({ id: "other", productId: "bread", unitCost: 2.1 }),
  ]);
  expect((await expand(expanded)).map(({ id: _, ...rest }) => rest)).toEqual(
    expanded.map(({ id: _, ...rest }) => rest),
  );
});

test("a line notes what one unit costs by now, and nothing where something in it has no cost", async () => {
  const packOf = (id: string, type: Combo["type"], ...parts: string[]) =>
    testProduct({
      ...{ id, costPrice: 1 },
      combo: {
        ...comboOf(type),
        components: parts.map((part) => ({ productId: part, quantity: 2 })),
      },
    });
  const { expand } = await openStock(
    { ...bread, costPrice: 0.0849 },
    { ...soup, costPrice: 0 },
    testProduct({ id: "juice", costPrice: 3 }),
    packOf("made when sold", "VIRTUAL", "bread", "juice"),
    packOf("made before", "ARMADO", "bread", "juice"),
    packOf("with a dish", "VIRTUAL", "soup", "juice"),
  );
  const sold = ["bread", "soup", "made when sold", "made before", "with a dish"];
  const lines = await expand(sold.map((id) => testSaleItem({ id, productId: id, ...box })));
  const own = lines.filter(({ comboParentId }) => !comboParentId);
  expect(own.map(({ unitCost }) => unitCost)).toEqual([0.0849, undefined, 6.1698, 1, undefined]);
  expect(lines.filter((line) => line.comboParentId && line.unitCost)).toEqual([]);
});

test("a combo of another store stays one line", async () => {
  const { expand } = await openStock(
    testProduct({ id: "menu", tenantId: "other", combo: comboOf("VIRTUAL") }),
  );
  const lines = [testSaleItem({ productId: "menu" }), testSaleItem({ productId: "unknown" })];
  expect(await expand(lines)).toEqual(lines);
});

test.each<[Combo["type"], number, number]>([
  ["VIRTUAL", 5, 7],
  ["ARMADO", 3, 10],
])("selling two %s combos", async (type, comboStock, breadStock) => {
  const combo = { ...comboOf(type), components: [{ productId: "bread", quantity: 1.5 }] };
  const { sell, stockOf } = await openStock(
    bread,
    testProduct({ id: "menu", currentStock: 5, combo }),
  );
  await sell([testSaleItem({ productId: "menu", quantity: 2 })]);
  expect([await stockOf("menu"), await stockOf("bread")]).toEqual([comboStock, breadStock]);
});

const box = { packagingId: "box", unitsPerPackage: 6, quantity: 1, stockUnits: 6 };

test("loose and packed units of one product are checked together", async () => {
  const { sell, stockOf } = await openStock(testProduct({ currentStock: 8.3 }));
  const loose = testSaleItem({ quantity: 2.1 });

  await sell([loose, testSaleItem(box)]);
  expect(await stockOf("product-1")).toBe(0.2);
  await expect(sell([loose, testSaleItem(box)])).rejects.toThrow(
    'Stock insuficiente para "Empanada de carne". Disponible: 0.2, Solicitado: 8.1',
  );
  expect(await stockOf("product-1")).toBe(0.2);
});

test("a store that sells without stock goes below zero", async () => {
  const { sell, stockOf } = await openStock(testProduct({ currentStock: 1 }));
  await sell([testSaleItem({ quantity: 3 })], { checks: false, decrements: true });
  expect(await stockOf("product-1")).toBe(-2);
});

test.each<[string, Partial<SaleItem>, string]>([
  ["another store's product", { productId: "foreign" }, "foreign no pertenece a la tienda activa"],
  ["its labour", { productId: "foreign", noStock: true }, "no pertenece a la tienda activa"],
  ["an unknown product", { productId: "gone" }, "Producto no encontrado en inventario: gone"],
])("refuses %s and keeps nothing of the sale", async (_case, fields, message) => {
  const { sell, stockOf } = await openStock(
    testProduct(),
    testProduct({ id: "foreign", tenantId: "other" }),
  );
  await expect(sell([testSaleItem(), testSaleItem(fields)])).rejects.toThrow(message);
  expect(await stockOf("product-1")).toBe(10);
});

test("labour needs no product", async () => {
  const { sell } = await openStock();
  await sell([testSaleItem({ productId: "labour", noStock: true })]);
});
