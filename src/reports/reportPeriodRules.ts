import { addDays, allTimes, daySpan, limaDate, since, type TimeSpan } from "#core/calendar";

export type ReportPeriod = "TODAY" | "YESTERDAY" | "WEEK" | "MONTH" | "CUSTOM" | "ALL";

export interface PeriodChoice {
  readonly period: ReportPeriod;
  /** Days, or empty; they count for CUSTOM. */
  readonly startDate: string;
  readonly endDate: string;
}

const dayMs = 86_400_000;

/** A week and a month are the last 7 and 30 days, up to this hour. */
export function reportSpan({ period, startDate, endDate }: PeriodChoice, now: Date): TimeSpan {
  const today = limaDate(now);
  switch (period) {
    case "TODAY":
      return daySpan(today);
    case "YESTERDAY":
      return daySpan(addDays(today, -1));
    case "WEEK":
      return since(now.getTime() - 7 * dayMs);
    case "MONTH":
      return since(now.getTime() - 30 * dayMs);
    case "CUSTOM": {
      if (!startDate || !endDate) return allTimes;
      return startDate <= endDate ? daySpan(startDate, endDate) : daySpan(endDate, startDate);
    }
    case "ALL":
      return allTimes;
  }
}
