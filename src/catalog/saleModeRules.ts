import type { Soles } from "#core/db/money/cents";
import type { Packaging, Product, ProductUnit } from "#core/db/records/product";

/** What a touch on the product does: add one, ask which size, or ask how much. */
export type SaleMode = "DIRECT" | "SIZES" | "QUANTITY";

/** Dishes with several presentations ask for one, also without saying so. */
export function productSaleMode(
  product: Pick<Product, "saleMode" | "isMenuItem" | "packagings">,
): SaleMode {
  const asksForPresentation = product.isMenuItem && product.packagings?.length;
  return product.saleMode ?? (asksForPresentation ? "SIZES" : "DIRECT");
}

export const storedSaleMode = (mode: SaleMode): Product["saleMode"] =>
  mode === "DIRECT" ? undefined : mode;

export function saleModeError(
  mode: SaleMode,
  unit: ProductUnit | undefined,
  packagingCount: number,
): string | undefined {
  if (mode === "SIZES" && packagingCount === 0) return "Agrega al menos un tamaño con su precio.";
  if (mode === "QUANTITY" && !isMeasureUnit(unit)) {
    return "Para escribir la cantidad elige la unidad: kilo, litro, metro o gramo.";
  }
  return undefined;
}

/** The packagings that a product keeps when it is sold this way. */
export function packagingsForSaleMode(
  mode: SaleMode,
  packagings: readonly Packaging[] | undefined,
  isMenuItem: boolean,
): Packaging[] | undefined {
  const hasNone = mode === "QUANTITY" || (mode === "DIRECT" && isMenuItem);
  return hasNone || !packagings?.length ? undefined : [...packagings];
}

export const lowestPackagingPrice = (packagings: readonly Packaging[]): number | undefined =>
  packagings.length > 0 ? Math.min(...packagings.map(({ price }) => price)) : undefined;

/** The price behind "Desde". */
export const fromPrice = (product: Pick<Product, "price" | "packagings">): Soles =>
  lowestPackagingPrice(product.packagings ?? []) ?? product.price;

type Unit = ProductUnit | undefined;
type MeasureUnit = "KG" | "LT" | "MTR" | "GR";

const measures: Readonly<Record<MeasureUnit, { readonly word: string; readonly short: string }>> = {
  KG: { word: "kilo", short: "kg" },
  LT: { word: "litro", short: "l" },
  MTR: { word: "metro", short: "m" },
  GR: { word: "gramo", short: "g" },
};

export const isMeasureUnit = (unit: string | undefined): unit is MeasureUnit =>
  unit !== undefined && unit in measures;

export const unitWord = (unit: Unit): string =>
  isMeasureUnit(unit) ? measures[unit].word : "unidad";

export const unitAbbreviation = (unit: Unit): string =>
  isMeasureUnit(unit) ? measures[unit].short : "und";

/** "kg", for what is sold by weight or another measure. */
export const soldMeasure = (
  product: Pick<Product, "saleMode" | "isMenuItem" | "packagings" | "unit">,
): string | undefined =>
  productSaleMode(product) === "QUANTITY" ? unitAbbreviation(product.unit) : undefined;
