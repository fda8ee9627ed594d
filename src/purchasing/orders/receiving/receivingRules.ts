import { quantityLimitError } from "#catalog/itemLimitRules";
import { isMeasureUnit } from "#catalog/saleModeRules";
import { centsToSoles, formatCents, toCents } from "#core/db/money/cents";
import { commaQuantityError, parseQuantityInput } from "#core/db/money/soles";
import type { ProductId } from "#core/db/records/ids";
import type { PurchaseOrder, PurchaseOrderLine } from "#core/db/records/purchase";
import { invoicePriceError, readInvoicePrice } from "#purchasing/invoicePriceRules";
import { withIgv } from "#purchasing/purchaseTaxRules";
import type { LastPrice } from "#purchasing/suppliers/detail/supplierPriceRules";
import { remainingPacks, remainingToReceive, unitsOfPacks } from "../orderLineRules";
import type { OrderReceivingRow } from "../priceJumpRules";
import type { ReorderRow } from "../suggestion/reorderRowRules";

/** What somebody types about a line that arrives. */
export interface ReceivingDraft {
  readonly packs: string;
  readonly price: string;
}

export type ReceivingDrafts = ReadonlyMap<ProductId, ReceivingDraft>;

export const pendingLines = ({ lines }: Pick<PurchaseOrder, "lines">): PurchaseOrderLine[] =>
  lines.filter((line) => remainingToReceive(line) > 0);

/** As if all of it came, at the price that was agreed on. */
export const expectedDrafts = (pending: readonly PurchaseOrderLine[]): ReceivingDrafts =>
  new Map(
    pending.map((line) => [
      line.productId,
      { packs: String(remainingPacks(line)), price: expectedPrice(line, true) },
    ]),
  );

/** Orders are agreed on without IGV. */
const expectedPrice = ({ unitCostCents }: PurchaseOrderLine, pricesWithoutIgv: boolean): string =>
  formatCents(pricesWithoutIgv ? unitCostCents : toCents(withIgv(centsToSoles(unitCostCents))));

/** The document's prices are of the other kind: those that were filled in follow, typed ones stay. */
export const refillPrices = (
  drafts: ReceivingDrafts,
  pending: readonly PurchaseOrderLine[],
  pricesWithoutIgv: boolean,
): ReceivingDrafts =>
  new Map(
    pending.map((line) => {
      const { packs, price } = drafts.get(line.productId) ?? { packs: "", price: "" };
      const isFilledIn = price === expectedPrice(line, !pricesWithoutIgv);
      return [
        line.productId,
        { packs, price: isFilledIn ? expectedPrice(line, pricesWithoutIgv) : price },
      ];
    }),
  );

/** What has to be put right about a line that arrives, by field. */
type ReceivingErrors = Partial<Record<keyof ReceivingDraft, string>>;

/** What a product is called, and how it is counted. */
export type OrderedProduct = Pick<ReorderRow, "name" | "unit" | "isSoldByPiece">;

/** The lines that came. One with something to be put right isn't among them. */
export function readReceivedRows(
  pending: readonly PurchaseOrderLine[],
  drafts: ReceivingDrafts,
  products: ReadonlyMap<ProductId, OrderedProduct>,
  lastPrices: ReadonlyMap<ProductId, LastPrice>,
): {
  readonly rows: readonly OrderReceivingRow[];
  readonly errors: ReadonlyMap<ProductId, ReceivingErrors>;
} {
  const rows: OrderReceivingRow[] = [];
  const errors = new Map<ProductId, ReceivingErrors>();
  for (const line of pending) {
    const { productId } = line;
    const draft = drafts.get(productId) ?? { packs: "", price: "" };
    const product = products.get(productId);
    const packs = parseQuantityInput(draft.packs, line.packLabel);
    const invoiceCost = readInvoicePrice(draft.price);
    const packsError =
      commaQuantityError(draft.packs, line.packLabel) ?? receivedPacksError(packs, line, product);
    const priceError = Number.isNaN(invoiceCost)
      ? "Escribe el precio, por ejemplo 12.50."
      : invoicePriceError(draft.price);
    if (packsError || priceError) {
      errors.set(productId, {
        ...(packsError && { packs: packsError }),
        ...(priceError && { price: priceError }),
      });
    } else if (packs > 0) {
      const productName = product?.name ?? "Producto";
      const lastUnitCost = lastPrices.get(productId)?.lastUnitCost;
      rows.push({ line, productName, packs, invoiceCost, lastUnitCost });
    }
  }
  return { rows, errors };
}

/** Half a box can come, half a bottle can't. What is weighed may be heavier than it was ordered. */
function receivedPacksError(
  packs: number,
  line: PurchaseOrderLine,
  { unit, isSoldByPiece }: Partial<OrderedProduct> = {},
): string | undefined {
  if (!(packs >= 0)) return "Escribe cuánto llegó, o 0 si no llegó.";
  const units = unitsOfPacks(line, packs);
  const tooMuch = quantityLimitError(units, unit);
  if (tooMuch) return tooMuch;
  if (isSoldByPiece && !Number.isInteger(units)) return "Este producto va en unidades enteras.";
  return units <= remainingToReceive(line) || isMeasureUnit(unit)
    ? undefined
    : `Solo falta que llegue ${remainingPacks(line)}.`;
}
