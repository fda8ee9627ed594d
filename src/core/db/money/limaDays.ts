/** A moment as records keep it (ISO 8601 text), or as the clock gives it. */
export type Instant = Date | number | string;

const limaCalendar = new Intl.DateTimeFormat("sv-SE", {
  timeZone: "America/Lima",
  dateStyle: "short",
});

/** The day on the wall calendar in Lima, such as 2024-02-29. */
export const limaDate = (instant: Instant): string => limaCalendar.format(new Date(instant));

const dayLength = 86_400_000;

/** Calendar days from one moment to another in Lima; 0 when the second one is earlier. */
export function limaDaysBetween(from: Instant, to: Instant): number {
  const days = (Date.parse(limaDate(to)) - Date.parse(limaDate(from))) / dayLength;
  return Math.max(0, Math.round(days));
}
