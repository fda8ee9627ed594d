/*
 * Splits an instant into the day and the time of day on Lima's clock, whatever time zone the
 * device is set to.
 */
import type { IsoTime } from "#core/db/records/ids";

/**
 * The h23 cycle writes midnight as 00, so the hour stays within 00 to 23.
 */
const limaClock = new Intl.DateTimeFormat("en", {
  timeZone: "America/Lima",
  hourCycle: "h23",
  year: "numeric",
  month: "2-digit",
  day: "2-digit",
  hour: "2-digit",
  minute: "2-digit",
  second: "2-digit",
});

/** The day and the time of day that a tax document carries: 2023-12-31 and 23:59:59. */
export function limaDateTime(time: IsoTime): { date: string; time: string } {
  // Parts are picked by type, so the locale's order and separators don't matter.
  const parts = new Map(
    limaClock.formatToParts(new Date(time)).map(({ type, value }) => [type, value]),
  );
  const part = (type: Intl.DateTimeFormatPartTypes) => parts.get(type) ?? "00";
  return {
    date: `${part("year")}-${part("month")}-${part("day")}`,
    time: `${part("hour")}:${part("minute")}:${part("second")}`,
  };
}
