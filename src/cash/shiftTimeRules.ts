import type { IsoTime } from "#core/db/records/ids";

// As the device's own clock shows them.

const clock = new Intl.DateTimeFormat("es-PE", { hour: "2-digit", minute: "2-digit" });
const clockWithSeconds = new Intl.DateTimeFormat("es-PE", {
  hour: "2-digit",
  minute: "2-digit",
  second: "2-digit",
});
const calendarAndClock = new Intl.DateTimeFormat("es-PE", {
  dateStyle: "short",
  timeStyle: "medium",
});

/** "-" for a time that is missing or can't be read. */
export const timeOfDay = (time: IsoTime | null | undefined): string => format(clock, time);

export const secondOfDay = (time: IsoTime): string => format(clockWithSeconds, time);

export const dayAndTime = (time: IsoTime | null | undefined): string =>
  format(calendarAndClock, time);

function format(texts: Intl.DateTimeFormat, time: IsoTime | null | undefined): string {
  const date = new Date(time ?? "");
  return Number.isNaN(date.getTime()) ? "-" : texts.format(date);
}
