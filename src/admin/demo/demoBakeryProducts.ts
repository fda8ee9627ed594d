/*
 * Supplies the goods and raw materials of the demo bakeries from two tables keyed by store id.
 * Goods pass through demoProducts, which makes whole records marked as produced in house, and then
 * through withDemoPictures, which picks a drawing by words in the name. Raw materials are tuples
 * spread into demoRawMaterial. A store without an entry gets an empty list, and ids are new on
 * every call, so a caller that links records must keep working with the same list.
 */
import type { Product, RawMaterial } from "#core/db/records/product";
import { generateUuid } from "#core/uuid";
import { withDemoPictures } from "./demoPictures";
import { type DemoItem, demoProducts } from "./demoProduct";
import { demoBranchId } from "./demoStoreIds";

/** What a demo bakery bakes and pours. Other stores have none. */
export const demoBakeryProducts = (storeId: Product["tenantId"]): Product[] =>
  withDemoPictures(demoProducts(storeId, products[storeId] ?? [], { isProducedInHouse: true }));

export function demoRawMaterials(storeId: RawMaterial["tenantId"]): RawMaterial[] {
  // Taken once, so that the materials of one call share the same timestamps.
  const now = new Date().toISOString();
  // The row fills the parameters from name to costPerUnit by position, and now comes last.
  return (rawMaterials[storeId] ?? []).map((row) => demoRawMaterial(storeId, ...row, now));
}

/**
 * The middle six parameters must stay in the order of RawMaterialRow, because rows are spread into
 * them.
 */
export const demoRawMaterial = (
  tenantId: RawMaterial["tenantId"],
  name: string,
  category: string,
  unitOfMeasure: RawMaterial["unitOfMeasure"],
  currentStock: number,
  minStockAlert: number,
  costPerUnit: number,
  now: string,
): RawMaterial => ({
  id: generateUuid(),
  tenantId,
  name,
  category,
  unitOfMeasure,
  currentStock,
  minStockAlert,
  costPerUnit,
  createdAt: now,
  updatedAt: now,
});

/**
 * Without a brand the key is left out altogether, not set to undefined.
 */
const item = (
  barcode: string,
  name: string,
  category: string,
  price: number,
  costPrice: number,
  currentStock: number,
  brand?: string,
): DemoItem => ({
  ...{ barcode, name, category, price, costPrice, currentStock },
  ...(brand && { brand }),
});

/**
 * A barcode may return in another store with its own price and stock: "7750001" costs 0.5 in the
 * first list and 0.6 in the branch. Names matter beyond display, since they select the picture,
 * and demoPacks finds its contents by exact name.
 */
const products: Readonly<Record<string, readonly DemoItem[]>> = {
  "tenant-demo-001": [
    item("7750001", "Pan Francés", "Panes", 0.5, 0.2, 120),
    item("7750002", "Pan Baguette", "Panes", 1.2, 0.45, 45),
    item("7750003", "Croissant de Mantequilla", "Pastelería", 1.8, 0.7, 30),
    item("7750004", "Torta de Chocolate (porción)", "Pastelería", 6.5, 2.6, 16, "La Espiguita"),
    item("7750005", "Empanada de Carne", "Salados", 4.5, 1.9, 25),
    item("7750006", "Café Pasado", "Bebidas", 3.5, 0.9, 50, "Valle Tostado"),
  ],
  [demoBranchId]: [
    item("7750001", "Pan Francés", "Panes", 0.6, 0.2, 90),
    item("7750011", "Pan Ciabatta", "Panes", 0.8, 0.32, 60),
    item("7750012", "Cachito de Manteca", "Panes", 0.9, 0.35, 45),
    item("7750004", "Torta de Chocolate (porción)", "Pastelería", 7, 2.6, 12, "La Espiguita"),
    item("7750013", "Pionono de Manjar (porción)", "Pastelería", 4, 1.5, 18),
    item("7750014", "Triple de Pollo", "Salados", 7.5, 3.2, 15),
    item("7750006", "Café Pasado", "Bebidas", 4, 0.9, 40, "Valle Tostado"),
    item("7750015", "Jugo de Naranja", "Bebidas", 6, 2.4, 25),
  ],
  "tenant-demo-002": [
    item("7750101", "Pan de Yema", "Panes", 0.6, 0.25, 90),
    item("7750102", "Pan Integral", "Panes", 0.5, 0.22, 80),
    item("7750103", "Pye de Manzana (porción)", "Pastelería", 4.5, 1.8, 12),
    item("7750104", "Empanada de Queso", "Salados", 3, 1.2, 20),
    item("7750105", "Chicha Morada (vaso)", "Bebidas", 1.5, 0.5, 40),
  ],
  "tenant-demo-003": [
    item("7750201", "Torta Tres Leches (porción)", "Pastelería", 5.5, 2.2, 18),
    item("7750202", "Alfajor de Maicena", "Dulces", 2.5, 0.9, 40),
    item("7750203", "Cheesecake de Maracuyá (vaso)", "Pastelería", 4, 1.6, 20),
    item("7750204", "Keke de Plátano entero", "Pastelería", 12, 5, 8),
    item("7750205", "Chocolate Caliente", "Bebidas", 6, 2, 30),
  ],
};

/**
 * Stock, minimum and cost are all numbers, so a swap between them would still compile. The labels
 * are the guide to the order.
 */
export type RawMaterialRow = readonly [
  name: string,
  category: string,
  unit: RawMaterial["unitOfMeasure"],
  stock: number,
  minimum: number,
  costPerUnit: number,
];

/**
 * Three rows of the first store start below their minimum on purpose of the tests: eggs at 6 of
 * 12, vegetable fat at 4 of 10 and dough improver at 2.5 of 5. The other two stores have none that
 * low.
 */
const rawMaterials: Readonly<Record<string, readonly RawMaterialRow[]>> = {
  "tenant-demo-001": [
    ["Harina Especial (Saco 50 kg)", "Harinas", "KG", 250, 50, 2.6],
    ["Harina Integral", "Harinas", "KG", 60, 20, 3.4],
    ["Levadura Fresca", "Levaduras", "KG", 14, 6, 9.5],
    ["Mantequilla con Sal (Bloque)", "Lácteos", "KG", 8, 5, 24],
    ["Leche en Polvo", "Lácteos", "KG", 12, 5, 21],
    ["Huevos Rosados", "Lácteos", "KG", 6, 12, 6.8],
    ["Manteca Vegetal", "Grasas", "KG", 4, 10, 8.5],
    ["Azúcar Rubia Doméstica", "Endulzantes", "KG", 75, 25, 3.8],
    ["Sal de Mesa Yodada", "Secos", "KG", 30, 10, 1.5],
    ["Mejorador de Masa Panario", "Secos", "KG", 2.5, 5, 22],
  ],
  "tenant-demo-002": [
    ["Harina Panadera (Saco 50 kg)", "Harinas", "KG", 200, 50, 2.7],
    ["Manzana Israel", "Frescos", "KG", 15, 5, 4.2],
    ["Queso Fresco", "Lácteos", "KG", 9, 4, 18],
    ["Sal de Mesa", "Secos", "KG", 20, 5, 1.5],
  ],
  "tenant-demo-003": [
    ["Manjar Blanco", "Dulces", "KG", 18, 6, 11.5],
    ["Harina Pastelera", "Harinas", "KG", 150, 30, 3.1],
    ["Maicena", "Secos", "KG", 12, 4, 7.9],
    ["Cobertura de Chocolate", "Chocolates", "KG", 10, 4, 26],
  ],
};
