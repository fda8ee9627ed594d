import Dexie, { type IndexableType } from "dexie";
import type { LocalDatabase } from "./localDatabase";
import type { IsoTime, TenantId } from "./records/ids";
import type { Sale } from "./records/sale";

const fortnightMs = 14 * 24 * 60 * 60 * 1000;

/** All sales of a store, the newest first, a fortnight at a time: the screen stays free, and today is there at once. */
export async function* readSales(
  db: LocalDatabase,
  storeId: TenantId,
): AsyncGenerator<readonly Sale[]> {
  const byTime = db.sales.where("[tenantId+createdAt]");
  const start = [storeId, Dexie.minKey];
  let end: IndexableType = [storeId, Dexie.maxKey];
  for (;;) {
    const newest = await byTime.between(start, end).last();
    if (!newest) return;
    const since = fortnightBefore(newest.createdAt);
    const from = since ? [storeId, since] : start;
    yield (await byTime.between(from, end).toArray()).reverse();
    end = from;
  }
}

/** Null for a time that can't be read. */
function fortnightBefore(time: IsoTime): IsoTime | null {
  const since = new Date(Date.parse(time) - fortnightMs);
  return Number.isNaN(since.getTime()) ? null : since.toISOString();
}
