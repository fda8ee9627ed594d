/*
 * Joins products, sales velocity, last prices and open orders into the rows of a supplier's order,
 * and turns those rows into order lines. buildReorderRows decides which products belong and sorts
 * them, buildReorderRow works out the numbers of one, and buildOrderLines takes the rows with the
 * chosen packs. An order being edited runs through all of it: its lines bring their products in
 * and fix their pack and cost. Quantities are in base units unless they are named as packs, while
 * costs are for a whole pack.
 */
import { compareByName } from "#catalog/nameRules";
import type { Cents } from "#core/db/money/cents";
import { multiplyRounded, roundTo } from "#core/db/money/numbers";
import type { ProductId } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { PurchaseOrder, PurchaseOrderLine } from "#core/db/records/purchase";
import type { Supplier } from "#core/db/records/supplier";
import { isSoldByPiece, unitOf } from "#purchasing/reception/entryUnitRules";
import type { LastPrice } from "#purchasing/suppliers/detail/supplierPriceRules";
import { packCostCents } from "../orderCostRules";
import { linePackSize } from "../orderLineRules";
import {
  type ReorderSettings,
  type ReorderSuggestion,
  reorderPackLabel,
  reorderPackSize,
  suggestReorder,
  unitsOnOrder,
} from "./reorderSuggestionRules";
import { noVelocity, type Trend, type VelocityByProduct } from "./salesVelocityRules";

/** A product of a supplier, with what speaks for ordering it. */
export interface ReorderRow
  extends Pick<ReorderSuggestion, "suggestedPacks" | "suggestedUnits" | "surplusUnits"> {
  readonly productId: ProductId;
  readonly name: string;
  readonly brand: string | undefined;
  readonly code: string;
  readonly stock: number;
  /**
   * Rounded to two decimals for the row; the suggestion is worked out from the exact average.
   */
  readonly dailyAverage: number;
  readonly trend: Trend;
  /**
   * Base units still to come from open orders, without the order being edited.
   */
  readonly onOrderUnits: number;
  /**
   * Base units in one pack. The suggestion, the cost and the ordered quantity all rest on this
   * same size.
   */
  readonly packSize: number;
  readonly packLabel: string;
  readonly unit: string;
  readonly isSoldByPiece: boolean;
  /** Of one pack. */
  readonly costCents: Cents;
  /**
   * Undefined when no earlier cost is known, which is not the same as a cost of 0.
   */
  readonly previousCostCents: Cents | undefined;
  /** The supplier never sold it to the business: the cost is that of the catalogue. */
  readonly costIsEstimate: boolean;
}

/** Packs to order, by product. */
export type PacksByProduct = ReadonlyMap<ProductId, number>;

/**
 * What every row needs besides its product; the lists that decide which rows there are come with
 * ReorderSource.
 */
interface ReorderContext {
  readonly velocity: VelocityByProduct;
  readonly lastPrices: ReadonlyMap<ProductId, LastPrice>;
  readonly settings: ReorderSettings;
}

interface ReorderSource extends ReorderContext {
  readonly products: readonly Product[];
  readonly supplier: Pick<Supplier, "id">;
  readonly orders: readonly PurchaseOrder[];
  /** Its products are always among the rows, as they were agreed on. */
  readonly editedOrder?: Pick<PurchaseOrder, "id" | "lines"> | undefined;
}

/** All that a supplier brings, and what is most needed first. */
export function buildReorderRows(source: ReorderSource): ReorderRow[] {
  const { products, supplier, orders, editedOrder, lastPrices } = source;
  // The edited order is left out, or its own units would count as coming and lower the need it is
  // meant to meet.
  const onOrder = unitsOnOrder(orders, editedOrder?.id);
  const agreed = new Map(editedOrder?.lines.map((line) => [line.productId, line]));
  // A product that names a supplier is listed under that one only, even if lastPrices knows it.
  // lastPrices decides just for products that name none, and a line of the edited order comes
  // before both.
  const isListed = ({ id, supplierId, combo }: Product) =>
    !combo && (agreed.has(id) || (supplierId ? supplierId === supplier.id : lastPrices.has(id)));
  // The most suggested units come first, and equal ones go by name. Products with nothing to order
  // still get a row, so that packs can be entered for them.
  return products
    .filter(isListed)
    .map((product) =>
      buildReorderRow(product, source, onOrder.get(product.id) ?? 0, agreed.get(product.id)),
    )
    .sort((a, b) => b.suggestedUnits - a.suggestedUnits || compareByName(a, b));
}

/** A line that was agreed on keeps its pack and its price, whatever became of the product since. */
export function buildReorderRow(
  product: Product,
  { velocity, lastPrices, settings }: ReorderContext,
  onOrderUnits: number,
  agreed?: PurchaseOrderLine,
): ReorderRow {
  const { id, name, brand, barcode, currentStock: stock } = product;
  const sold = velocity.get(id) ?? noVelocity;
  // Chosen before the suggestion, which rounds up to whole packs of this size. An agreed box of 12
  // thus gives a suggestion in twelves even if the product now comes by 24.
  const packSize = agreed ? linePackSize(agreed) : reorderPackSize(product);
  const supply = { stock, onOrder: onOrderUnits, packSize };
  const { suggestedPacks, suggestedUnits, surplusUnits } = suggestReorder(sold, supply, settings);
  // The last prices are for one base unit and go through packCostCents with the pack size, whereas
  // an agreed line already holds its cost by the pack and is taken as it stands.
  const last = lastPrices.get(id);
  const previous = last?.previousUnitCost;
  return {
    productId: id,
    name,
    brand,
    code: barcode ?? "",
    stock,
    dailyAverage: roundTo(sold.dailyAverage, 2),
    trend: sold.trend,
    onOrderUnits,
    suggestedPacks,
    suggestedUnits,
    surplusUnits,
    packSize,
    packLabel: agreed?.packLabel || reorderPackLabel(product),
    unit: unitOf(product),
    isSoldByPiece: isSoldByPiece(product),
    ...(agreed
      ? {
          costCents: agreed.unitCostCents,
          previousCostCents: agreed.previousCostCents,
          costIsEstimate: false,
        }
      : {
          costCents: packCostCents(last?.lastUnitCost ?? product.costPrice ?? 0, packSize),
          previousCostCents: previous === undefined ? undefined : packCostCents(previous, packSize),
          costIsEstimate: !last,
        }),
  };
}

/** What is ordered of the rows; without a number of packs, what is suggested. */
export function buildOrderLines(
  rows: readonly ReorderRow[],
  packsByProduct: PacksByProduct,
): PurchaseOrderLine[] {
  return rows.flatMap((row) => {
    const { productId, packSize, packLabel, costCents, previousCostCents, suggestedUnits } = row;
    // A 0 in the map is a decision and drops the row; only a product missing from the map falls
    // back to the suggestion.
    const packs = packsByProduct.get(productId) ?? row.suggestedPacks;
    // Written as a negation so that NaN is dropped too, along with zero and negative numbers.
    if (!(packs > 0)) return [];
    // The quantity goes back to base units, 5 packs of 12 becoming 60, while the cost stays that
    // of a pack. The id comes from the product, so saving again gives the line the same id.
    return [
      {
        id: `line-${productId}`,
        productId,
        quantity: multiplyRounded(packs, packSize, 3),
        unitCostCents: costCents,
        packSize,
        packLabel,
        ...(previousCostCents !== undefined && { previousCostCents }),
        suggestedUnits,
      },
    ];
  });
}
