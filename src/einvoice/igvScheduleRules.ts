/*
 * Finds the IGV rate of a day in a store's schedule of special periods, checks such a schedule and
 * warns before a special rate runs out. Lookups and the warning share one search by Lima day, and
 * a day that no period covers gets the default rate. That search takes the first match, so it
 * relies on schedules without overlaps, which the validation reports as texts for the user.
 */
import {
  addDays,
  daysBetween,
  displayDate,
  type Instant,
  isValidIsoDay,
  limaDate,
} from "#core/calendar";
import { decimalsEqual, trimDecimalZeros } from "#core/db/money/exactDecimal";
import { defaultIgvRate } from "#core/db/money/igv";
import type { IgvPeriod } from "#core/db/records/tenant";

/**
 * Null, undefined and an empty list mean the same: no special rate.
 */
type IgvSchedule = readonly IgvPeriod[] | null | undefined;

/** The IGV percentage that a sale made now is taxed with. */
export const todayIgvRate = (schedule: IgvSchedule, now: Instant): string =>
  igvRateOfDay(schedule, limaDate(now));

export const igvRateOfDay = (schedule: IgvSchedule, day: string): string =>
  periodOfDay(schedule, day)?.rate ?? defaultIgvRate;

const periodOfDay = (schedule: IgvSchedule, day: string): IgvPeriod | undefined =>
  schedule?.find((period) => periodCoversDay(period, day));

/**
 * Both ends belong to the period. Comparing the texts is enough because ISO days sort in calendar
 * order.
 */
const periodCoversDay = ({ validFrom, validUntil }: IgvPeriod, day: string): boolean =>
  validFrom <= day && (validUntil === null || day <= validUntil);

/**
 * Sorts a copy, as the caller's list is readonly and sort works in place.
 */
export const sortIgvPeriods = (periods: readonly IgvPeriod[]): IgvPeriod[] =>
  [...periods].sort((a, b) =>
    a.validFrom === b.validFrom ? 0 : a.validFrom < b.validFrom ? -1 : 1,
  );

/** What is wrong with a schedule. Overlaps are looked for once every period is right by itself. */
export function validateIgvSchedule(periods: readonly IgvPeriod[]): string[] {
  const problems = periods.flatMap((period, index) =>
    problemsOfPeriod(period).map((problem) => `Periodo ${index + 1}: ${problem}`),
  );
  return problems.length > 0 ? problems : overlapsOf(sortIgvPeriods(periods));
}

function problemsOfPeriod({ validFrom, validUntil, rate }: IgvPeriod): string[] {
  // All checks run even when an earlier one fails, so one period can give several problems. A
  // start of "x" with the end "2026-02-30" also ends before it starts, because "2" sorts before
  // "x".
  const checks: [boolean, string][] = [
    [isValidIsoDay(validFrom), "fecha de inicio invalida"],
    [validUntil === null || isValidIsoDay(validUntil), "fecha de fin invalida"],
    [validUntil === null || validUntil >= validFrom, "termina antes de empezar"],
    [isValidIgvRate(rate), "la tasa debe ser mayor que 0 y hasta 18, con 2 decimales como maximo"],
  ];
  return checks.flatMap(([isRight, problem]) => (isRight ? [] : [problem]));
}

/**
 * Comparing neighbours is enough to find out whether there is an overlap, given sorted periods
 * that each end on or after their start. It doesn't list every pair: a long period that covers two
 * later ones may be named with the first of them only.
 */
const overlapsOf = (sorted: readonly IgvPeriod[]): string[] =>
  sorted.flatMap((next, index) => {
    const previous = sorted[index - 1];
    // A shared day is an overlap, hence the strict comparison, and a period without an end
    // overlaps whatever starts after it.
    if (!previous || (previous.validUntil !== null && previous.validUntil < next.validFrom)) {
      return [];
    }
    return `Los periodos que empiezan el ${previous.validFrom} y el ${next.validFrom} se cruzan`;
  });

export function isValidIgvRate(text: string): boolean {
  // The pattern refuses signs, blanks, commas and a third decimal, which Number alone would partly
  // let through.
  if (!/^\d{1,2}(\.\d{1,2})?$/.test(text)) return false;
  return Number(text) > 0 && Number(text) <= 18;
}

const igvWarningDays = 30;

/** A special rate that runs out soon, with no other to follow it. */
export interface IgvEndingWarning {
  readonly rate: string;
  readonly endsOn: string;
  readonly fallsBackOn: string;
  /** 0 on the last day. */
  readonly daysLeft: number;
}

export function igvEndingWarning(schedule: IgvSchedule, now: Instant): IgvEndingWarning | null {
  const today = limaDate(now);
  const current = periodOfDay(schedule, today);
  // The rates are compared as decimals, so a period at "18.00" counts as the default and its end
  // changes nothing.
  if (!current?.validUntil || decimalsEqual(current.rate, defaultIgvRate)) return null;

  const daysLeft = daysBetween(today, current.validUntil);
  // Only the day right after the end is looked up. With an end on 30 June, a period from 1 July
  // silences the warning, but one from 2 July doesn't, since 1 July would fall back to the
  // default.
  const fallsBackOn = addDays(current.validUntil, 1);
  if (daysLeft > igvWarningDays || periodOfDay(schedule, fallsBackOn)) return null;
  return { rate: current.rate, endsOn: current.validUntil, fallsBackOn, daysLeft };
}

export function igvEndingWarningText(warning: IgvEndingWarning): string {
  const when = warning.daysLeft === 0 ? "hoy" : `el ${displayDate(warning.endsOn)}`;
  return `La tasa de IGV de ${trimDecimalZeros(warning.rate)} % termina ${when}. Desde el ${displayDate(warning.fallsBackOn)} se cobrara ${defaultIgvRate} % si no se carga otro periodo: consulte a su contador y pida el cambio a soporte.`;
}
