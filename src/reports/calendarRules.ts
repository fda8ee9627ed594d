// Days as texts, YYYY-MM-DD, in the calendar of the device.

export const formatLocalDay = (date: Date): string =>
  `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;

/** The day of a moment; a text that is a day already stays. Empty where there is none. */
export function toDayKey(moment: Date | string | null | undefined): string {
  if (!moment) return "";
  if (typeof moment === "string" && isDay(moment)) return moment;
  const date = new Date(moment);
  return Number.isNaN(date.getTime()) ? "" : formatLocalDay(date);
}

export const isDay = (text: string): boolean => /^\d{4}-\d{2}-\d{2}$/.test(text);

/** 2024-05-07 as 07/05/2024. */
export function displayDate(day: string): string {
  if (!day) return "--/--/----";
  const parts = day.split("-");
  return parts.length === 3 ? parts.reverse().join("/") : day;
}

/** Every day from the first to the last. */
export function dayRange(first: string, last: string): string[] {
  const days: string[] = [];
  const end = startOfDay(last);
  for (let day = startOfDay(first); day <= end; day.setDate(day.getDate() + 1)) {
    days.push(formatLocalDay(day));
  }
  return days;
}

export const startOfDay = (day: string): Date => new Date(`${day}T00:00:00`);

const monthNames = "Ene Feb Mar Abr May Jun Jul Ago Set Oct Nov Dic".split(" ");

export const monthsOfYear = (year: number) =>
  monthNames.map((monthName, index) => {
    const monthNum = twoDigits(index + 1);
    return {
      monthKey: `${year}-${monthNum}`,
      monthNum,
      monthName,
      weekday: monthName.toUpperCase(),
      dayNum: "",
      monthStr: String(year),
      label: `${monthName} ${year}`,
    };
  });

const twoDigits = (value: number): string => String(value).padStart(2, "0");
