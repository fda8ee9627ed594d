import { daySpan, isWithin, limaDate } from "#core/calendar";
import type { CashShift } from "#core/db/records/cashShift";
import type { IsoTime } from "#core/db/records/ids";

const hour = 3_600_000;
/** When the baker begins, before anybody else. */
const dawn = 4 * hour;
/** What follows the last close: its drawer is emptied. */
const afterClose = hour / 6;

/**
 * Today went like any other day, but all of it has happened by now, also for whoever comes in the morning or shortly
 * after midnight: its hours are shorter or longer.
 */
export function untilNow<Records extends { readonly cashShifts: readonly CashShift[] }>(
  records: Records,
  now: IsoTime,
): Records {
  const today = daySpan(limaDate(now));
  const midnight = Date.parse(today.from);
  const passed = Date.parse(now) - midnight;
  const begins = Math.min(dawn + hour, 0.75 * passed);
  const lastClose = Date.parse(records.cashShifts.at(-1)?.closedAt ?? now) - midnight;
  const pace = (passed - begins) / (lastClose + afterClose - dawn);

  return JSON.parse(JSON.stringify(records), (_key, value) =>
    typeof value === "string" && value.endsWith("Z") && isWithin(value, today)
      ? new Date(midnight + begins + (Date.parse(value) - midnight - dawn) * pace).toISOString()
      : value,
  );
}
