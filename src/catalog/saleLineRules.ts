import { multiplyRounded } from "#core/db/money/numbers";
import type { SaleItem } from "#core/db/records/sale";

/** What is wrong with a line sold by package, or nothing. Lines without a package are always right. */
export function checkPackagedSaleLine(line: SaleItem): string | undefined {
  const { productId, packagingId, unitsPerPackage, quantity, stockUnits } = line;
  if (!packagingId && stockUnits === undefined) return undefined;

  if (!packagingId || !isPositiveWhole(unitsPerPackage)) {
    return `Empaque invalido en la linea del producto ${productId}`;
  }
  if (!Number.isInteger(quantity)) {
    return `Los empaques se venden enteros (producto ${productId})`;
  }
  if (stockUnits !== multiplyRounded(quantity, unitsPerPackage, 3)) {
    return `Unidades del empaque no cuadran en la linea del producto ${productId}`;
  }
  return undefined;
}

const isPositiveWhole = (value: number | undefined): value is number =>
  Number.isInteger(value) && Number(value) >= 1;

/**
 * Whether selling the line takes something out of stock. Of a combo either the components are taken, or the
 * combo itself when it was assembled before.
 */
export function affectsStock(
  line: Pick<SaleItem, "noStock" | "comboType" | "comboParentId">,
): boolean {
  if (line.noStock) return false;
  if (!line.comboType) return true;
  return line.comboType === (line.comboParentId ? "VIRTUAL" : "ARMADO");
}

/** How many units of the product the line takes, not how many packages. */
export const stockUnitsOf = (line: Pick<SaleItem, "quantity" | "stockUnits">): number =>
  line.stockUnits ?? line.quantity;

/** "Pack de Gaseosa x6" for a package, "Pizza Familiar" for a size, else the product's own name. */
export function packagedLineName(
  line: Partial<Pick<SaleItem, "productName" | "packagingName" | "unitsPerPackage">>,
): string {
  const { productName = "Producto", packagingName, unitsPerPackage } = line;
  if (!packagingName || !unitsPerPackage) return productName;

  const name = packagingName.trim();
  if (unitsPerPackage < 2) return `${productName} ${name}`;
  const kind = withoutEnding(name, `x${unitsPerPackage}`);
  return kind
    ? `${kind} de ${productName} x${unitsPerPackage}`
    : `${productName} x${unitsPerPackage}`;
}

const withoutEnding = (text: string, ending: string): string =>
  text.toLowerCase().endsWith(ending) ? text.slice(0, -ending.length).trim() : text;
