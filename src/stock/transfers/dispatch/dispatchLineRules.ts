import { splitIntoPackages, unitsFromPackages } from "#catalog/packagingRules";
import type { ProductId } from "#core/db/records/ids";
import type { Packaging, Product } from "#core/db/records/product";
import type { TransferLine } from "../transferRules";

export type DispatchLines = readonly TransferLine[];

/** Why a product can't join the list, or nothing. */
export function additionProblem(
  lines: DispatchLines,
  { id, name, currentStock }: Product,
): string | undefined {
  if (!(currentStock > 0)) return `${name} no tiene stock en el origen`;
  return lines.some(({ productId }) => productId === id)
    ? `${name} ya está en la lista`
    : undefined;
}

export const addDispatchLine = (lines: DispatchLines, product: Product): DispatchLines =>
  additionProblem(lines, product) ? lines : [...lines, { productId: product.id, quantity: 1 }];

/** Never more than the origin has. */
export const changeDispatchQuantity = (
  lines: DispatchLines,
  productId: ProductId,
  quantity: number,
  stock: number,
): DispatchLines =>
  lines.map((line) =>
    line.productId === productId
      ? { productId, quantity: Math.max(0, Math.min(quantity, stock)) }
      : line,
  );

/** The whole number that a text begins with: nothing where there is none, 0 for an empty field. */
export function parseWholeUnits(text: string): number | undefined {
  if (text.trim() === "") return 0;
  const units = Number.parseInt(text, 10);
  return Number.isNaN(units) ? undefined : units;
}

/** That many packages and the loose units that are there already. */
export const withPackages = (quantity: number, packages: number, packaging: Packaging): number =>
  unitsFromPackages(packages, splitIntoPackages(quantity, packaging).loose, packaging);
