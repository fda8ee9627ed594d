import type { Soles } from "#core/db/money/cents";
import { fromMilliUnits, multiplyRounded } from "#core/db/money/numbers";
import { readableOrZero } from "#core/db/money/soles";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { SaleItem } from "#core/db/records/sale";
import type { SoldLines } from "../salesTallyRules";

export type ProductsById = ReadonlyMap<ProductId, Product>;

/** What the lines of repair orders cost, by their id. */
export type ServiceCosts = ReadonlyMap<string, Soles>;

export interface CostBasis {
  readonly category: string;
  /** Of one stock unit. Null where nobody knows it: such a sale isn't all profit. */
  readonly costPrice: Soles | null;
}

/** Where a sold line belongs, and what it cost the shop. */
export function reportLineCostBasis(
  line: SaleItem,
  products: ProductsById,
  serviceCosts: ServiceCosts,
): CostBasis {
  const { serviceOrderLineId, isService, comboParentId } = line;
  const product = products.get(line.productId);
  const productCost = line.unitCost ?? product?.costPrice ?? 0;
  const serviceCost = serviceOrderLineId ? serviceCosts.get(serviceOrderLineId) : undefined;
  if (serviceOrderLineId && isService) {
    // No goods went into it: that it costs nothing is known.
    return { category: "Servicio técnico: mano de obra", costPrice: serviceCost ?? productCost };
  }
  if (serviceOrderLineId && !product) {
    return { category: "Servicio técnico: repuestos de afuera", costPrice: serviceCost || null };
  }
  return {
    category: product?.category?.trim() || "Otros",
    costPrice: comboParentId ? 0 : productCost || null, // the line of the combo costs it all
  };
}

/** Costs have four decimals and quantities three: nothing is rounded yet. */
export const costOfUnits = ({ units }: SoldLines, costPrice: Soles): number =>
  multiplyRounded(fromMilliUnits(units), readableOrZero(costPrice), 7);
