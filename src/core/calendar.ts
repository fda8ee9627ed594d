// There is one calendar, that of Lima: a tablet set to another zone calls the same day today as the till beside it.
// A day is a text such as 2025-03-05: compared as text, days are in order. A moment that is missing or can't be read
// has no day and no text: what is given for it is empty.

/** A moment as records keep it (ISO 8601 text), or as the clock gives it. */
export type Instant = Date | number | string;

type Moment = Instant | null | undefined;

/** The day of a moment. What is a day already stays one. */
export const limaDate = (moment: Moment): string =>
  hasDayForm(moment) ? moment : limaDateTime(moment).date;

interface DateTime {
  /** 2023-12-31 */
  readonly date: string;
  /** 23:59:59 */
  readonly time: string;
}

const limaOffset = "-05:00"; // all year
const limaOffsetMs = 5 * 3_600_000;

export const limaDateTime = (moment: Moment): DateTime =>
  dateTimeOf(momentTime(moment) - limaOffsetMs);

/** From 0 to 23; NaN where there is no moment. */
export const limaHour = (moment: Moment): number =>
  new Date(momentTime(moment) - limaOffsetMs).getUTCHours();

function momentTime(moment: Moment): number {
  if (hasDayForm(moment)) return startOfDay(moment).getTime();
  return new Date(moment ?? Number.NaN).getTime();
}

/** Of a time that counts as if Lima were in Greenwich. */
function dateTimeOf(time: number): DateTime {
  if (Number.isNaN(time)) return { date: "", time: "" };
  const text = new Date(time).toISOString();
  return { date: text.slice(0, 10), time: text.slice(11, 19) };
}

/** Written like a day. */
export const hasDayForm = (moment: Moment): moment is string =>
  typeof moment === "string" && moment.length === 10 && /^\d{4}-\d{2}-\d{2}$/.test(moment);

/** Is it a day of the calendar, and written like one? 2026-02-30 isn't. */
export const isValidIsoDay = (text: string): boolean =>
  hasDayForm(text) && addDays(text, 0) === text;

const dayLength = 86_400_000;

export const addDays = (day: string, count: number): string =>
  dateTimeOf(Date.parse(day) + count * dayLength).date;

/** Below 0 when the second day is the earlier one. */
export const daysBetween = (from: string, to: string): number =>
  (Date.parse(to) - Date.parse(from)) / dayLength;

/** Calendar days from one moment to another in Peru; 0 when the second one is earlier. */
export const limaDaysBetween = (from: Moment, to: Moment): number =>
  Math.max(0, daysBetween(limaDate(from), limaDate(to)));

/** Every day from the first to the last. */
export const dayRange = (first: string, last: string): string[] =>
  Array.from({ length: daysBetween(first, last) + 1 }, (_, index) => addDays(first, index));

/** For sorting days, or moments as records keep them, the earliest first. */
export const inTimeOrder = (a: string, b: string): number => (a === b ? 0 : a < b ? -1 : 1);

/** From 0 for Sunday to 6. */
export const weekdayOf = (day: string): number => new Date(day).getUTCDay();

/** Its midnight. */
export const startOfDay = (day: string): Date => new Date(`${day}T00:00:00${limaOffset}`);

/** Times as records keep them: from the first one on, and before the second one. */
export interface TimeSpan {
  readonly from: string;
  readonly until: string;
}

export const allTimes: TimeSpan = { from: "", until: "\uffff" };

/** Also what a clock that runs ahead dated tomorrow. */
export const since = (moment: Instant): TimeSpan => ({
  from: hasDayForm(moment) ? limaMidnight(moment) : new Date(moment).toISOString(),
  until: "9999",
});

/** From the first day to the last, both included. */
export const daySpan = (first: string, last = first): TimeSpan => ({
  from: limaMidnight(first),
  until: limaMidnight(addDays(last, 1)),
});

/** Of a month such as 2025-03. */
export function monthSpan(month: string): TimeSpan {
  const first = `${month}-01`;
  return daySpan(first, addDays(`${addDays(first, 31).slice(0, 7)}-01`, -1));
}

/** Texts are compared: years of records take no longer than a blink. */
export function isWithin(time: string, { from, until }: TimeSpan): boolean {
  const text = hasDayForm(time) ? limaMidnight(time) : time;
  return from <= text && text < until;
}

/** Midnight in Peru, as records keep a moment. Empty for what is no day. */
export const limaMidnight = (day: string): string => {
  const midnight = startOfDay(day);
  return Number.isNaN(midnight.getTime()) ? "" : midnight.toISOString();
};

const isoMoment = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}(:?\d{2})?)?$/;

/** The moment that an ISO 8601 text tells; a day begins at midnight. Null for any other text. */
export function momentOf(text: string): Date | null {
  if (hasDayForm(text)) return isValidIsoDay(text) ? startOfDay(text) : null;
  const [isMoment, , , zone] = isoMoment.exec(text) ?? [];
  const moment = isMoment ? new Date(zone ? text : text + limaOffset) : null;
  return moment && !Number.isNaN(moment.getTime()) ? moment : null;
}

// In digits

/** A day as 05/03/2025. */
export function displayDate(day: string): string {
  if (!day) return "--/--/----";
  const parts = day.split("-");
  return parts.length === 3 ? parts.reverse().join("/") : day;
}

/** 14:07 */
export const displayTime = (moment: Moment): string => limaDateTime(moment).time.slice(0, 5);

/** 05/03/2025, 14:07 */
export function displayDateTime(moment: Moment): string {
  const { date, time } = limaDateTime(moment);
  return date && `${displayDate(date)}, ${time.slice(0, 5)}`;
}

// In words

const monthsInOrder =
  "Enero Febrero Marzo Abril Mayo Junio Julio Agosto Setiembre Octubre Noviembre Diciembre";
export const monthNames = monthsInOrder.split(" ");
export const weekdayNames = "Domingo Lunes Martes Miércoles Jueves Viernes Sábado".split(" ");

/** Lunes, 03 de marzo de 2025 */
export function formatLongDate(moment: Moment): string {
  const date = limaDate(moment);
  const [year, month, day] = date.split("-");
  const weekday = weekdayNames[weekdayOf(date)];
  return weekday ? `${weekday}, ${day} de ${monthName(month).toLowerCase()} de ${year}` : "";
}

/** 03 Mar 2025 */
export function formatShortDate(moment: Moment): string {
  const [year, month, day] = limaDate(moment).split("-");
  return day ? `${day} ${monthName(month).slice(0, 3)} ${year}` : "";
}

const monthName = (month: string | undefined): string => monthNames[Number(month) - 1] ?? "";

/** 03 Mar 2025 · 01:05 PM */
export function formatDateTime(moment: Moment): string {
  const date = formatShortDate(moment);
  return date && `${date} · ${formatTime(moment)}`;
}

/** 01:05 PM; with its seconds 01:05:09 PM */
export function formatTime(moment: Moment, hasSeconds = false): string {
  const [hour, minute, second] = limaDateTime(moment).time.split(":");
  if (!minute) return "";
  const clockHour = String(Number(hour) % 12 || 12).padStart(2, "0");
  const clock = [clockHour, minute, ...(hasSeconds && second ? [second] : [])].join(":");
  return `${clock} ${Number(hour) < 12 ? "AM" : "PM"}`;
}

// How long ago

/** Whole minutes, 0 for what lies ahead. Null where there is no moment to count from. */
export function minutesSince(moment: Moment, now: number): number | null {
  const minutes = Math.floor((now - momentTime(moment)) / 60_000);
  return Number.isNaN(minutes) ? null : Math.max(0, minutes);
}

/** "hace 5 min" */
export function minutesAgoText(minutes: number | null): string {
  if (minutes === null) return "sin dato";
  if (minutes < 1) return "hace menos de 1 min";
  if (minutes < 60) return `hace ${minutes} min`;
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? `hace ${hours} h` : `hace ${Math.floor(hours / 24)} d`;
}
