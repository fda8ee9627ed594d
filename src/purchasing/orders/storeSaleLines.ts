/*
 * Collects a store's sales in a period, and the units their lines took from stock, in the shape
 * the velocity rules read. It finds the first sale, then walks on from there in pieces of three
 * days, so that no single read is large.
 */
import { affectsStock, stockUnitsOf } from "#catalog/saleLineRules";
import { itemsOfSale } from "#core/db/itemsOfSale";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { Period, StoreSaleLines } from "./suggestion/salesVelocityRules";

/** Some hundred sales: thousands at once would hold up the screen. */
const pieceMs = 3 * 86_400_000;

/** Reads whole sales, which hold their lines: looking these up by the sales' ids would take minutes. */
export async function loadStoreSaleLines(
  db: LocalDatabase,
  storeId: TenantId,
  { from, to }: Period,
): Promise<StoreSaleLines> {
  const sales: StoreSaleLines["sales"][number][] = [];
  const lines: StoreSaleLines["lines"][number][] = [];
  if (!storeId) return { sales, lines };

  // The lower bound is included and the upper one isn't, so a sale on the border of two pieces is
  // read once. ISO texts in UTC sort as their times do.
  const salesBetween = (start: number | Date, end: number | Date) =>
    db.sales
      .where("[tenantId+createdAt]")
      .between([storeId, new Date(start).toISOString()], [storeId, new Date(end).toISOString()]);
  const first = await salesBetween(from, to).first();
  const last = to.getTime();
  // Starting at the first sale skips the empty time before it. Without one, start is NaN, the
  // comparison fails and nothing is read.
  for (let start = Date.parse(first?.createdAt ?? ""); start < last; start += pieceMs) {
    for (const sale of await salesBetween(start, Math.min(start + pieceMs, last)).toArray()) {
      const { id, createdAt, status } = sale;
      // Whatever isn't cancelled counts as completed.
      sales.push({ id, createdAt, status: status === "CANCELLED" ? status : "COMPLETED" });
      const items = sale.items?.length ? sale.items : await itemsOfSale(db, sale);
      for (const item of items.filter(affectsStock)) {
        lines.push({ saleId: id, productId: item.productId, units: stockUnitsOf(item) });
      }
    }
  }
  return { sales, lines };
}
