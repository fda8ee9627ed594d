import { addDays, formatLocalDay, hasDayForm, startOfDay } from "#core/calendar";
import { type Cents, subtractCents, sumCents, toCentsOrZero } from "#core/db/money/cents";
import { percentOf } from "#core/db/money/numbers";
import type { Sale } from "#core/db/records/sale";

export interface SalesToday {
  readonly todayCents: Cents;
  readonly ticketsToday: number;
  /** Up to the same time of day. */
  readonly yesterdayCents: Cents;
  /** Whole percent; null when there is nothing to compare with. */
  readonly changePercent: number | null;
}

/** Today's sales beside yesterday's up to this hour. */
export function todayVsYesterday(sales: readonly Sale[], now: Date): SalesToday {
  const sameTimeYesterday = new Date(now);
  sameTimeYesterday.setDate(now.getDate() - 1);
  const today = formatLocalDay(now);
  const yesterday = addDays(today, -1);

  const soldToday: Cents[] = [];
  const soldYesterday: Cents[] = [];
  for (const { createdAt, totalAmount } of recentSales(sales, now)) {
    const time = hasDayForm(createdAt) ? startOfDay(createdAt) : new Date(createdAt);
    const day = formatLocalDay(time);
    if (day === today) soldToday.push(toCentsOrZero(totalAmount));
    if (day === yesterday && time <= sameTimeYesterday) {
      soldYesterday.push(toCentsOrZero(totalAmount));
    }
  }

  const todayCents = sumCents(soldToday);
  const yesterdayCents = sumCents(soldYesterday);
  const difference = subtractCents(todayCents, yesterdayCents);
  return {
    todayCents,
    ticketsToday: soldToday.length,
    yesterdayCents,
    changePercent: yesterdayCents > 0 ? percentOf(difference, yesterdayCents, 0) : null,
  };
}

/** Comparing texts leaves out years of sales at once; only what may be of these two days is looked at closely. */
function recentSales(sales: readonly Sale[], now: Date): readonly Sale[] {
  const earliest = addDays(formatLocalDay(now), -3);
  return sales.filter(({ status, createdAt }) => status === "COMPLETED" && createdAt >= earliest);
}

export function changeText(percent: number | null): string | null {
  if (percent === null) return null;
  if (percent === 0) return "Igual que ayer";
  return `${Math.abs(percent)}% ${percent > 0 ? "más" : "menos"} que ayer`;
}
