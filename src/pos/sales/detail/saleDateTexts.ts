import type { Instant } from "#core/db/money/limaDays";

// By the device's own clock, in the words of Peru.

const names = new Intl.DateTimeFormat("es-PE", {
  weekday: "long",
  day: "2-digit",
  month: "long",
  year: "numeric",
});
const shortNames = new Intl.DateTimeFormat("es-PE", {
  day: "2-digit",
  month: "short",
  year: "numeric",
});

/** Lunes, 03 de marzo de 2025 */
export function formatLongDate(date: Instant = Date.now()): string {
  const { weekday = "", day, month, year } = partsOf(names, date);
  return `${capitalized(weekday)}, ${day} de ${month} de ${year}`;
}

/** 03 Mar 2025 */
export function formatShortDate(date: Instant = Date.now()): string {
  const { day, month = "", year } = partsOf(shortNames, date);
  return `${day} ${capitalized(month.replace(".", ""))} ${year}`;
}

/** 03 Mar 2025 · 01:05 PM, or "-" for a time that can't be read. */
export function formatSaleDateTime(time: Instant): string {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return "-";
  const hours = date.getHours();
  const clock = [hours % 12 || 12, date.getMinutes()].map((part) => String(part).padStart(2, "0"));
  return `${formatShortDate(date)} · ${clock.join(":")} ${hours < 12 ? "AM" : "PM"}`;
}

const partsOf = (
  texts: Intl.DateTimeFormat,
  date: Instant,
): Partial<Record<Intl.DateTimeFormatPartTypes, string>> =>
  Object.fromEntries(texts.formatToParts(new Date(date)).map(({ type, value }) => [type, value]));

const capitalized = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);
