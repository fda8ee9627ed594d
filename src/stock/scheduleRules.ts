import { addDays, hasDayForm, limaDate, limaDateTime, weekdayOf } from "#core/calendar";
import type { SaleWindow } from "#core/db/records/product";

type Schedule = Partial<SaleWindow>;

/** The week as people read it, with the numbers that schedules keep. */
export const comboWeekdays = [
  { day: 1, short: "L", label: "Lunes" },
  { day: 2, short: "M", label: "Martes" },
  { day: 3, short: "X", label: "Miércoles" },
  { day: 4, short: "J", label: "Jueves" },
  { day: 5, short: "V", label: "Viernes" },
  { day: 6, short: "S", label: "Sábado" },
  { day: 0, short: "D", label: "Domingo" },
] as const;

/** Minutes after midnight of a time such as 17:05, else NaN. */
export function parseClockMinutes(text: string): number {
  const clock = /^([01]\d|2[0-3]):([0-5]\d)$/.exec(text);
  return clock ? Number(clock[1]) * 60 + Number(clock[2]) : Number.NaN;
}

/** The first thing wrong with a schedule as it was typed. */
export function validateSchedule(schedule: Schedule): string | undefined {
  const { validFrom, validTo, days, hours } = schedule;
  if (validFrom && !hasDayForm(validFrom)) return "La fecha de inicio no es válida.";
  if (validTo && !hasDayForm(validTo)) return "La fecha de fin no es válida.";
  if (validFrom && validTo && validFrom > validTo) {
    return "La fecha de inicio es posterior a la de fin.";
  }
  if (days?.some((day) => !isWeekday(day))) return "Hay un día que no es válido.";
  if (!hours) return undefined;

  const from = parseClockMinutes(hours.from);
  const to = parseClockMinutes(hours.to);
  if (Number.isNaN(from) || Number.isNaN(to)) return "El horario va como 17:00 a 19:00.";
  return from === to ? "El horario empieza y termina a la misma hora." : undefined;
}

const isWeekday = (day: number): boolean => Number.isInteger(day) && day >= 0 && day <= 6;

/** Whether the schedule holds at this moment. */
export function scheduleMatchesAt(schedule: Schedule, time: Date): boolean {
  const day = scheduleDayAt(schedule, time);
  if (!day) return false;
  const { days } = schedule;
  return isDateWithin(schedule, day) && (!days?.length || days.includes(weekdayOf(day)));
}

export function isDateWithin({ validFrom, validTo }: Schedule, dateKey: string): boolean {
  return !(validFrom && dateKey < validFrom) && !(validTo && dateKey > validTo);
}

/**
 * The day that counts at this moment, or nothing outside the hours. What is sold after midnight belongs to the
 * evening on which it began.
 */
function scheduleDayAt({ hours }: Schedule, time: Date): string | undefined {
  const today = limaDate(time);
  if (!hours) return today;
  const from = parseClockMinutes(hours.from);
  const to = parseClockMinutes(hours.to);
  const minute = parseClockMinutes(limaDateTime(time).time.slice(0, 5));

  if (to < from && minute < to) return addDays(today, -1);
  const isInside = to < from ? minute >= from : from <= minute && minute < to;
  return isInside ? today : undefined;
}

/** "del 2026-05-01 al 2026-05-31, L M X J V, 17:00 a 19:00"; empty when it always holds. */
export function describeSchedule({ validFrom, validTo, days = [], hours }: Schedule): string {
  const parts = [
    describeDates(validFrom, validTo),
    days.length < 7 ? describeDays(days) : "",
    hours ? `${hours.from} a ${hours.to}` : "",
  ];
  return parts.filter((part) => part !== "").join(", ");
}

function describeDates(from: string | null | undefined, to: string | null | undefined): string {
  if (from && to) return `del ${from} al ${to}`;
  if (from) return `desde ${from}`;
  return to ? `hasta ${to}` : "";
}

const describeDays = (days: readonly number[]): string =>
  comboWeekdays
    .filter(({ day }) => days.includes(day))
    .map(({ short }) => short)
    .join(" ");
