import { affectsStock, stockUnitsOf } from "#catalog/saleLineRules";
import type { LocalDatabase } from "#core/db/localDatabase";
import { multiplyRounded } from "#core/db/money/numbers";
import type { ProductId, TenantId } from "#core/db/records/ids";
import type { Combo, Product } from "#core/db/records/product";
import type { SaleItem } from "#core/db/records/sale";
import { addUnits, withStockMoved } from "#core/db/stockMoveRules";
import { generateUuid } from "#core/uuid";
import { type ProductsById, presentCost } from "./comboStockRules";
import { insufficientStockText } from "./negativeStockRules";

// What a sale does to the stock, inside the transaction that stores it, which covers the table `products`: when
// something throws here, nothing of the sale is kept.

/**
 * Puts the components of every combo behind its line, at no price, and notes what each sold unit cost. Components that
 * were in the list already are made anew from what the combo holds now.
 */
export async function expandComboSaleLines(
  db: LocalDatabase,
  tenantId: TenantId,
  lines: readonly SaleItem[],
): Promise<SaleItem[]> {
  const sold = lines.filter((line) => !line.comboParentId);
  const products = await productsById(
    db,
    sold.map((line) => line.productId),
  );
  const own = sold.map((line) => {
    const product = products.get(line.productId);
    return product?.tenantId === tenantId ? product : undefined;
  });
  const components = await productsById(
    db,
    own.flatMap((product) => product?.combo?.components.map(({ productId }) => productId) ?? []),
  );

  return sold.flatMap((line, index) => {
    const product = own[index];
    const costed = withUnitCost(line, product, components);
    return product?.combo ? linesOfCombo(costed, product.combo, components) : [costed];
  });
}

/** The line with what its product costs at this moment: later goods may cost more. */
export function withUnitCost(
  line: SaleItem,
  product: Product | undefined,
  components: ProductsById,
): SaleItem {
  const unitCost = product ? presentCost(product, components) : 0;
  return unitCost > 0 ? { ...line, unitCost } : line;
}

/** The combo's line, then one for each thing in it. */
export function linesOfCombo(line: SaleItem, combo: Combo, products: ProductsById): SaleItem[] {
  const components = combo.components.map(({ productId, quantity }): SaleItem => {
    const product = products.get(productId);
    return {
      id: generateUuid(),
      saleId: line.saleId,
      productId,
      productName: product?.name ?? "Componente",
      quantity: multiplyRounded(quantity, line.quantity, 3),
      unitPrice: 0,
      subtotal: 0,
      comboParentId: line.id,
      comboType: combo.type,
      ...(product?.isMenuItem ? { noStock: true } : {}),
    };
  });
  return [{ ...line, comboType: combo.type }, ...components];
}

interface StockSteps {
  /** Refuse the sale when a product doesn't hold what all its lines together need. */
  readonly checks: boolean;
  /** Take the units out of stock, below zero if need be. */
  readonly decrements: boolean;
}

/** Somebody deleted a product that a sale names. */
export class MissingProductError extends Error {
  constructor(readonly productId: ProductId) {
    super(`Producto no encontrado en inventario: ${productId}`);
  }
}

/** Takes the expanded lines of a sale out of stock. A product of another store is always refused. */
export async function checkAndDecrementStock(
  db: LocalDatabase,
  tenantId: TenantId,
  lines: readonly SaleItem[],
  { checks, decrements }: StockSteps,
): Promise<void> {
  const products = await productsById(
    db,
    lines.map((line) => line.productId),
  );
  const unitsNeeded = sumStockUnits(lines);
  const changed = new Map<ProductId, Product>();

  for (const line of lines) {
    const { productId } = line;
    const product = changed.get(productId) ?? products.get(productId);
    if (product && product.tenantId !== tenantId) {
      throw new Error(
        `Violacion de seguridad multi-tenant: el producto ${productId} no pertenece a la tienda activa`,
      );
    }
    if (!affectsStock(line)) continue;
    if (!product) throw new MissingProductError(productId);

    const needed = unitsNeeded.get(productId) ?? 0;
    if (checks && !changed.has(productId) && product.currentStock < needed) {
      throw new Error(insufficientStockText(product, needed));
    }
    changed.set(productId, withStockMoved(product, -stockUnitsOf(line)));
  }

  if (decrements) await db.products.bulkPut([...changed.values()]);
}

function sumStockUnits(lines: readonly SaleItem[]): ReadonlyMap<ProductId, number> {
  const units = new Map<ProductId, number>();
  for (const line of lines.filter(affectsStock)) {
    units.set(line.productId, addUnits(units.get(line.productId), stockUnitsOf(line)));
  }
  return units;
}

async function productsById(db: LocalDatabase, ids: readonly ProductId[]): Promise<ProductsById> {
  const products = await db.products.bulkGet([...new Set(ids)]);
  return new Map(products.flatMap((product) => (product ? [[product.id, product]] : [])));
}
