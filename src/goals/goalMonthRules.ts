/*
 * Converts between dates written as text and calendar months, steps from month to month, and names
 * them. Steps go through the first day and real date arithmetic, so the turn of the year needs no
 * case of its own.
 */
import { addDays, dayRange, monthNames } from "#core/calendar";

/** A month of Peru's calendar, counted from 1 to 12. */
export interface GoalMonth {
  readonly year: number;
  readonly month: number;
}

export function monthOfDay(day: string): GoalMonth {
  const [year, month] = day.split("-");
  return { year: Number(year), month: Number(month) };
}

export function firstDayOf({ year, month }: GoalMonth): string {
  return `${String(year).padStart(4, "0")}-${String(month).padStart(2, "0")}-01`;
}

/**
 * No month is longer than 31 days and none shorter than 28, so this lands in the next one: July 1
 * gives August 1, February 1 gives March 4 or 3.
 */
export const monthAfter = (month: GoalMonth): GoalMonth =>
  monthOfDay(addDays(firstDayOf(month), 31));

export const monthBefore = (month: GoalMonth): GoalMonth =>
  monthOfDay(addDays(firstDayOf(month), -1));

/** Every day of the month, as 2026-03-01. */
export const daysOf = (month: GoalMonth): string[] =>
  dayRange(firstDayOf(month), addDays(firstDayOf(monthAfter(month)), -1));

/** "Setiembre" */
export const nameOfMonth = ({ month }: GoalMonth): string => monthNames[month - 1] ?? "";

/** "Setiembre 2026" */
export const monthTitle = (month: GoalMonth): string => `${nameOfMonth(month)} ${month.year}`;
