import type { ProductUnit } from "#core/db/records/product";

interface UnitTexts {
  readonly badge: string;
  readonly price: string;
  readonly cost: string;
}

/** What the form calls price and cost of a product that is sold in this unit. */
export const unitTexts = (unit: ProductUnit): UnitTexts => texts[unit] ?? byPiece;

const estimatedCost = "Costo Estimado (S/)";

const byPiece: UnitTexts = {
  badge: "Venta por unidad / pieza",
  price: "Precio Venta (S/) *",
  cost: estimatedCost,
};

const texts: Readonly<Partial<Record<ProductUnit, UnitTexts>>> = {
  KG: {
    badge: "Venta por peso (kilos y gramos)",
    price: "Precio por Kilo (S/) *",
    cost: "Costo por Kilo (S/)",
  },
  LT: {
    badge: "Venta por volumen (litros)",
    price: "Precio por Litro (S/) *",
    cost: "Costo por Litro (S/)",
  },
  MTR: {
    badge: "Venta por longitud (metros)",
    price: "Precio por Metro (S/) *",
    cost: estimatedCost,
  },
  BOLSA: {
    badge: "Venta por saco / bolsa",
    price: "Precio por Bolsa (S/) *",
    cost: estimatedCost,
  },
  VARILLA: {
    badge: "Venta por varilla / barra",
    price: "Precio por Varilla (S/) *",
    cost: estimatedCost,
  },
  ROLL: { badge: "Venta por rollo", price: "Precio por Rollo (S/) *", cost: estimatedCost },
  BOX: { badge: "Venta por caja", price: "Precio por Caja (S/) *", cost: estimatedCost },
  GR: {
    badge: "Venta por porción en gramos",
    price: "Precio por Gramo (S/) *",
    cost: "Costo por Gramo (S/)",
  },
  PQTE: { badge: "Venta por paquete", price: "Precio Paquete (S/) *", cost: "Costo Paquete (S/)" },
};

export function stockLabel(unit: ProductUnit, isOpeningStock: boolean): string {
  if (isOpeningStock) return `Stock inicial (${unit})`;
  if (unit === "KG" || unit === "LT" || unit === "GR") return `Stock Vitrina (${unit})`;
  return unit === "PQTE" ? "Stock Paquetes" : "Stock Actual";
}
