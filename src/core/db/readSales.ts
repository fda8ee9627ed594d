import { allTimes, isWithin, limaDate, type TimeSpan } from "#core/calendar";
import type { LocalDatabase } from "./localDatabase";
import type { IsoTime, TenantId } from "./records/ids";
import type { Sale } from "./records/sale";

const fortnightMs = 14 * 24 * 60 * 60 * 1000;

/** The sales of a store, the newest first, a fortnight at a time: the screen stays free, and today is there at once. */
export async function* readSales(
  db: LocalDatabase,
  storeId: TenantId,
  span: TimeSpan = allTimes,
): AsyncGenerator<readonly Sale[]> {
  const byTime = db.sales.where("[tenantId+createdAt]");
  const start = limaDate(span.from); // as a text, a sale that only knows its day comes before all moments of the day
  let end = span.until;
  for (;;) {
    const newest = await byTime.between([storeId, start], [storeId, end]).last();
    if (!newest) return;
    const since = fortnightBefore(newest.createdAt);
    const from = since && since > start ? since : start;
    const piece = await byTime.between([storeId, from], [storeId, end]).toArray();
    yield piece.filter(({ createdAt }) => isWithin(createdAt, span)).reverse();
    end = from;
  }
}

/** Null for a time that can't be read. */
function fortnightBefore(time: IsoTime): IsoTime | null {
  const since = new Date(Date.parse(time) - fortnightMs);
  return Number.isNaN(since.getTime()) ? null : since.toISOString();
}
