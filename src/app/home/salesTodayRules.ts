import { addDays, daySpan, isWithin, limaDate, type TimeSpan } from "#core/calendar";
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
  const today = limaDate(now);
  const yesterday = daySpan(addDays(today, -1));
  const justAfter = new Date(now.getTime() - dayMs + 1).toISOString();
  const soldToday = amountsWithin(daySpan(today), sales);
  const todayCents = sumCents(soldToday);
  const yesterdayCents = sumCents(amountsWithin({ ...yesterday, until: justAfter }, sales));
  const difference = subtractCents(todayCents, yesterdayCents);
  return {
    todayCents,
    ticketsToday: soldToday.length,
    yesterdayCents,
    changePercent: yesterdayCents > 0 ? percentOf(difference, yesterdayCents, 0) : null,
  };
}

const dayMs = 86_400_000;

const amountsWithin = (span: TimeSpan, sales: readonly Sale[]): Cents[] =>
  sales
    .filter(({ status, createdAt }) => status === "COMPLETED" && isWithin(createdAt, span))
    .map(({ totalAmount }) => toCentsOrZero(totalAmount));

export function changeText(percent: number | null): string | null {
  if (percent === null) return null;
  if (percent === 0) return "Igual que ayer";
  return `${Math.abs(percent)}% ${percent > 0 ? "más" : "menos"} que ayer`;
}
