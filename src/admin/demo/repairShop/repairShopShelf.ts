import type { Product } from "#core/db/records/product";
import { type Drawings, withDemoPictures } from "../demoPictures";
import { type DemoItem, demoProducts } from "../demoProduct";
import { demoRepairShopId } from "../demoStoreIds";

/** Parts and accessories, of which one is sold out, and the work that has a price of its own. */
export const repairShopShelf = (): Product[] =>
  withDemoPictures(
    [...demoProducts(demoRepairShopId, goods), ...demoProducts(demoRepairShopId, services)],
    drawings,
  );

type Row = readonly [barcode: string, name: string, price: number, cost: number, stock: number];

const inCategory = (category: string, rows: readonly Row[]): DemoItem[] =>
  rows.map(([barcode, name, price, costPrice, currentStock]) => ({
    barcode,
    name,
    category,
    price,
    costPrice,
    currentStock,
  }));

const goods: readonly DemoItem[] = [
  ...inCategory("Repuestos", [
    ["7750001000716", "Pantalla Samsung A54", 230, 148, 3],
    ["7750001000723", "Pantalla Redmi Note 12", 140, 82, 4],
    ["7750001000730", "Pantalla iPhone 11", 190, 115, 2],
    ["7750001000747", "Batería iPhone 11", 95, 48, 0],
    ["7750001000754", "Batería Samsung A32", 70, 34, 5],
    ["7750001000761", "Conector de carga USB-C", 25, 6, 18],
    ["7750001000778", "Disco SSD 480 GB", 160, 112, 4],
    ["7750001000785", "Memoria RAM 8 GB", 120, 84, 3],
  ]),
  ...inCategory("Accesorios", [
    ["7750001000792", "Mica de vidrio", 15, 3, 60],
    ["7750001000808", "Funda transparente", 20, 6, 35],
    ["7750001000815", "Cargador 20 W", 45, 19, 12],
    ["7750001000822", "Cable USB-C 1 m", 18, 5, 28],
    ["7750001000839", "Audífonos Bluetooth", 65, 31, 7],
    ["7750001000846", "Memoria USB 64 GB", 30, 16, 14],
  ]),
];

/** Nobody counts them: they are work. */
const services: readonly DemoItem[] = Object.entries({
  "Cambio de pantalla": 60,
  "Cambio de batería": 35,
  "Limpieza de laptop": 70,
  "Formateo e instalación": 80,
}).map(([name, price]) => ({
  name,
  category: "Servicios",
  price,
  costPrice: 0,
  isMenuItem: true,
}));

const phone = "M15 5h18c2 0 3 1 3 3v32c0 2-1 3-3 3H15c-2 0-3-1-3-3V8c0-2 1-3 3-3Z";
const plug = "M10 24h10 M20 16h10c5 0 8 4 8 8s-3 8-8 8H20Z M38 24h6";
const card = "M8 14h32v20H8Z M14 34v5 M20 34v5 M28 34v5 M34 34v5";
const tool = "M30 8a9 9 0 0 0-8 13L8 35l5 5 14-14a9 9 0 0 0 12-11l-6 5-5-5Z";

const drawings: Drawings = [
  ["Cambio", tool],
  ["Limpieza", tool],
  ["Formateo", tool],
  ["Pantalla", `${phone} M21 38h6`],
  ["Batería", "M8 16h28v16H8Z M36 21h4v6h-4 M22 18l-4 7h6l-4 6"],
  ["Conector", plug],
  ["Cable", plug],
  ["Cargador", "M14 14h20v20H14Z M19 14V7 M29 14V7 M24 34v7"],
  ["Mica", `${phone} M18 14l12-4 M18 22l12-4`],
  ["Funda", `${phone} M17 10h6v6h-6Z`],
  ["Audífonos", "M9 30V24a15 15 0 0 1 30 0v6 M9 28h6v11H9Z M33 28h6v11h-6Z"],
  ["Disco", "M9 10h30v28H9Z M16 24a8 8 0 1 0 16 0 8 8 0 1 0-16 0 M24 24v.1"],
  ["Memoria", card],
];
