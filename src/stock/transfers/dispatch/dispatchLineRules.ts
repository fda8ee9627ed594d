import { splitIntoPackages } from "#catalog/packagingRules";
import { multiplyRounded, sumRounded } from "#core/db/money/numbers";
import type { ProductId } from "#core/db/records/ids";
import type { Packaging, Product } from "#core/db/records/product";
import { isFractionalCount } from "#stock/count/countRules";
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
  additionProblem(lines, product)
    ? lines
    : [...lines, { productId: product.id, quantity: Math.min(1, product.currentStock) }];

export const changeDispatchQuantity = (
  lines: DispatchLines,
  productId: ProductId,
  quantity: number,
): DispatchLines =>
  lines.map((line) =>
    line.productId === productId ? { productId, quantity: Math.max(0, quantity) } : line,
  );

/** Why so much of a product can't be sent, or nothing: half a kilo can, half a bottle can't. */
export function sentQuantityError(
  product: Product | undefined,
  quantity: number,
): string | undefined {
  const stock = Math.max(0, product?.currentStock ?? 0);
  if (quantity > stock) return `Solo hay ${stock} ${product?.unit ?? "UND"}.`;
  return Number.isInteger(quantity) || (product && isFractionalCount(product))
    ? undefined
    : "Este producto va en unidades enteras.";
}

/** That many packages and the loose units that are there already. Half a box of twelve is six units. */
export const withPackages = (quantity: number, packages: number, packaging: Packaging): number =>
  sumRounded(
    [
      multiplyRounded(packages, packaging.unitsPerPackage, 3),
      splitIntoPackages(quantity, packaging).loose,
    ],
    3,
  );
