import type { User } from "#core/db/records/user";
import type { SeededRandom } from "./seededRandom";
import type { PastStore } from "./storePast";

/** One cashier's hours at the till, in minutes since midnight. */
export interface Turn {
  readonly cashier: User;
  readonly opens: number;
  readonly closes: number;
}

/** One cashier is there all day. At the weekend a large store has one in the morning and one in the afternoon. */
export function turnsOfDay(day: string, { cashiers, isSmall }: PastStore): Turn[] {
  const [morning, evening] = dayNumber(day) % 2 ? cashiers : [...cashiers].reverse();
  if (!morning || !evening) throw new Error("A demo store needs two cashiers.");
  if (isSmall || !isWeekend(day)) return [{ cashier: morning, opens: 7 * 60, closes: 19 * 60 }];
  return [
    { cashier: morning, opens: 7 * 60, closes: 13 * 60 },
    { cashier: evening, opens: 13 * 60 + 10, closes: 20 * 60 },
  ];
}

/** How many customers come in a turn: more at the weekend, and many more in December. */
export function customersOfTurn(day: string, { isSmall }: PastStore, random: SeededRandom): number {
  const [weekday, weekend] = isSmall ? [1, 2.2] : [1.5, 2];
  const usual = (isWeekend(day) ? weekend : weekday) * (monthFactors[day.slice(5, 7)] ?? 1);
  return Math.max(1, Math.round(usual + random.fraction() * 1.6 - 0.8));
}

/** Panettone in December, the national holidays in July, and a summer at the beach. */
const monthFactors: Readonly<Record<string, number>> = { "12": 1.7, "07": 1.2, "02": 0.85 };

const dayNumber = (day: string): number => Date.parse(day) / 86_400_000;

const isWeekend = (day: string): boolean => [0, 6].includes(new Date(day).getUTCDay());
