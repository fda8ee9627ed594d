import { type Cents, formatCents, parseAmountCents } from "#core/db/money/cents";
import { parseNumberInput } from "#core/db/money/numbers";
import type { ProductId } from "#core/db/records/ids";
import type { PurchaseOrder, PurchaseOrderLine } from "#core/db/records/purchase";
import type { LastPrice } from "#purchasing/suppliers/detail/supplierPriceRules";
import { remainingPacks, remainingToReceive, unitsOfPacks } from "../orderLineRules";
import type { OrderReceivingRow } from "../priceJumpRules";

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
      { packs: String(remainingPacks(line)), price: formatCents(line.unitCostCents) },
    ]),
  );

/** Nothing where the text is no amount. */
export function parseInvoiceCost(text: string): Cents | undefined {
  try {
    const cents = parseAmountCents(text.trim());
    return cents >= 0 ? cents : undefined;
  } catch {
    return undefined;
  }
}

/** The lines that came; null while something typed can't be right. */
export function readReceivedRows(
  pending: readonly PurchaseOrderLine[],
  drafts: ReceivingDrafts,
  names: ReadonlyMap<ProductId, { readonly name: string }>,
  lastPrices: ReadonlyMap<ProductId, LastPrice>,
): { readonly rows: readonly OrderReceivingRow[]; readonly isInvalid: boolean } {
  const rows: OrderReceivingRow[] = [];
  let isInvalid = false;
  for (const line of pending) {
    const { productId } = line;
    const draft = drafts.get(productId);
    const packs = parseNumberInput(draft?.packs);
    const invoiceCostCents = parseInvoiceCost(draft?.price ?? "");
    const units = unitsOfPacks(line, packs);
    if (!(packs >= 0 && units <= remainingToReceive(line)) || invoiceCostCents === undefined) {
      isInvalid = true;
    }
    if (!(packs > 0) || invoiceCostCents === undefined) continue;
    const productName = names.get(productId)?.name ?? "Producto";
    const lastUnitCost = lastPrices.get(productId)?.lastUnitCost;
    rows.push({ line, productName, packs, invoiceCostCents, lastUnitCost });
  }
  return { rows, isInvalid };
}
