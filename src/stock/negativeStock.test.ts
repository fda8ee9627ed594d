import { expect, test } from "vitest";
import type { RawMaterial } from "#core/db/records/product";
import { testProduct, testStoreId, testTenant } from "../../testing/records";
import { openTestDatabase } from "../../testing/testDatabase";
import { listNegativeStock } from "./negativeStock";
import {
  filterNegativeEntries,
  isNegativeAlertDue,
  negativeAlertDaysOf,
  negativeStockIntakeNote,
  negativeStockPolicyOf,
  negativeStockSignature,
} from "./negativeStockRules";

const yeast: RawMaterial = {
  id: "yeast",
  tenantId: testStoreId,
  name: "Levadura",
  category: "Levaduras",
  unitOfMeasure: "GR",
  currentStock: -2,
  minStockAlert: 10,
  costPerUnit: 0.05,
  createdAt: "2026-07-01T13:00:00.000Z",
  updatedAt: "2026-07-01T13:00:00.000Z",
};

const dayOne = new Date("2026-07-01T13:00:00.000Z");
const after = (hours: number) => new Date(dayOne.getTime() + hours * 3_600_000);

test("counts the days below zero from the first time the list saw it, anew each time", async () => {
  const db = openTestDatabase();
  const list = async (now: Date) =>
    (await listNegativeStock(db, testStoreId, now)).map(({ id, daysNegative }) => [
      id,
      daysNegative,
    ]);
  await db.rawMaterials.add(yeast);
  await db.products.bulkAdd([
    testProduct({ id: "a", currentStock: -2 }),
    testProduct({ id: "b", currentStock: -5 }),
    testProduct({ id: "c", currentStock: 0 }),
    testProduct({ id: "d", currentStock: -9, tenantId: "other" }),
  ]);

  expect(await list(dayOne)).toEqual([
    ["b", 0],
    ["a", 0],
    ["yeast", 0],
  ]);
  await db.products.update("c", { currentStock: -1 });
  expect(await list(after(47))).toEqual([
    ["b", 1],
    ["a", 1],
    ["yeast", 1],
    ["c", 0],
  ]);

  await db.products.update("b", { currentStock: 0 });
  expect(await list(after(48))).toEqual([
    ["a", 2],
    ["yeast", 2],
    ["c", 0],
  ]);
  await db.products.update("b", { currentStock: -1 });
  expect(await list(after(72))).toEqual([
    ["a", 3],
    ["yeast", 3],
    ["c", 1],
    ["b", 0],
  ]);
});

test("two lists at once agree on the time", async () => {
  const db = openTestDatabase();
  await db.products.add(testProduct({ currentStock: -1 }));
  await Promise.all([
    listNegativeStock(db, testStoreId, dayOne),
    listNegativeStock(db, testStoreId, after(1)),
  ]);
  expect(await db.appMeta.toArray()).toEqual([
    {
      key: `negativeSince:${testStoreId}:product-1`,
      value: dayOne.toISOString(),
      updatedAt: dayOne.toISOString(),
    },
  ]);
});

test("what a store chose, and what holds without a choice", () => {
  expect(negativeStockPolicyOf(undefined)).toBe("ALLOW");
  expect(negativeStockPolicyOf(testTenant({ negativeStockPolicy: "BLOCK" }))).toBe("BLOCK");
  const alertDays = [0, 7, 5].map((days) =>
    negativeAlertDaysOf(testTenant({ negativeStockAlertDays: days })),
  );
  expect(alertDays).toEqual([0, 7, 2]);
  expect([isNegativeAlertDue(2, 2), isNegativeAlertDue(1, 2), isNegativeAlertDue(9, 0)]).toEqual([
    true,
    false,
    false,
  ]);
});

test("says what goods that come in will do", () => {
  expect(negativeStockIntakeNote(-3, 5, "UND")).toBe("Stock actual -3, ingresan 5, quedará 2 UND");
  expect(negativeStockIntakeNote(-0.3, 0.1, "KG")).toBe(
    "Stock actual -0.3, ingresan 0.1, quedará -0.2 KG",
  );
  expect(negativeStockIntakeNote(0, 5, "UND")).toBeUndefined();
  expect(negativeStockIntakeNote(-3, 0, "UND")).toBeUndefined();
});

test("the inventory's search finds names, categories and codes; a category leaves raw materials out", async () => {
  const db = openTestDatabase();
  const product = testProduct({ currentStock: -1, category: "Panes", barcode: "7751A" });
  await db.products.add(product);
  await db.rawMaterials.add(yeast);
  const entries = await listNegativeStock(db, testStoreId, dayOne);
  const found = (search: string, category = "TODAS") =>
    filterNegativeEntries(entries, [product], search, category).map(({ id }) => id);

  expect(found("")).toEqual(["yeast", "product-1"]);
  expect(found(" LEVA ")).toEqual(["yeast"]);
  expect([found("751a"), found("pan"), found("empanada")]).toEqual(Array(3).fill(["product-1"]));
  expect(found("", " panes ")).toEqual(["product-1"]);
  expect(found("", "Otros")).toEqual([]);
});

test("the list is read again for stock below zero only", () => {
  const signatureOf = (stock: number) =>
    negativeStockSignature([testProduct({ currentStock: stock })], [yeast]);
  expect(signatureOf(5)).toBe(signatureOf(4));
  expect(new Set([0, -1, -2].map(signatureOf)).size).toBe(3);
});
