import type { Product } from "#core/db/records/product";
import { generateUuid } from "#core/uuid";

// Runs in the browser and on the server alike: the server fills a demo shop from the same lists.

/** What tells one sample product from the others. The rest is the same for all. */
export type DemoItem = Pick<Product, "name" | "category" | "price" | "costPrice"> &
  Partial<Omit<Product, "id" | "tenantId" | "createdAt" | "updatedAt">>;

/** Whole records for a store, each with an id of its own. */
export function demoProducts(
  storeId: Product["tenantId"],
  items: readonly DemoItem[],
  common: Partial<Product> = {},
): Product[] {
  const now = new Date().toISOString();
  return items.map((item) => ({
    currentStock: 0,
    barcode: null,
    isProducedInHouse: false,
    unit: "UND",
    currency: "PEN",
    ...common,
    ...item,
    openingCost: item.costPrice,
    id: generateUuid(),
    tenantId: storeId,
    createdAt: now,
    updatedAt: now,
  }));
}

type BarcodedRow = readonly [
  barcode: string,
  name: string,
  price: number,
  cost: number,
  unit: Product["unit"],
];

export const barcodedDemoItems = (
  rowsByCategory: Readonly<Record<string, readonly BarcodedRow[]>>,
) =>
  Object.entries(rowsByCategory).flatMap(([category, rows]) =>
    rows.map(([barcode, name, price, costPrice, unit]) => ({
      barcode,
      name,
      category,
      price,
      costPrice,
      unit,
    })),
  );

/** A line of a supplier's list, where a number takes the place of the barcode. */
export interface CodedDemoItem extends DemoItem {
  readonly code: string;
  readonly unit: Product["unit"];
  readonly brand: string;
}

type CodedRow = readonly [
  name: string,
  price: number,
  cost: number,
  unit: Product["unit"],
  brand: string,
];

/** Numbers the rows of all categories from "001" on. */
export const codedDemoRows = (
  rowsByCategory: Readonly<Record<string, readonly CodedRow[]>>,
): CodedDemoItem[] =>
  Object.entries(rowsByCategory)
    .flatMap(([category, rows]) => rows.map((row) => ({ category, row })))
    .map(({ category, row: [name, price, costPrice, unit, brand] }, index) => {
      const code = String(index + 1).padStart(3, "0");
      return { code, name, category, price, costPrice, unit, brand };
    });
