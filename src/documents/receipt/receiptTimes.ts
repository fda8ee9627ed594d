import type { IsoTime } from "#core/db/records/ids";

const minutes = {
  day: "2-digit",
  month: "2-digit",
  year: "numeric",
  hour: "2-digit",
  minute: "2-digit",
  hourCycle: "h23",
} as const;

const deviceMinutes = new Intl.DateTimeFormat("es-PE", minutes);
const deviceSeconds = new Intl.DateTimeFormat("es-PE", { ...minutes, second: "2-digit" });
const limaMinutes = new Intl.DateTimeFormat("es-PE", { ...minutes, timeZone: "America/Lima" });

/** 05/03/2025, 14:07 by this device's clock. */
export const minuteOnDevice = (time: IsoTime): string => format(deviceMinutes, time);

/** 05/03/2025, 14:07:09 by this device's clock. */
export const secondOnDevice = (time: IsoTime): string => format(deviceSeconds, time);

/** 05/03/2025, 14:07 in Peru, wherever the receipt is written. */
export const minuteInLima = (time: IsoTime): string => format(limaMinutes, time);

/** Nothing for a time that can't be read: a receipt without its date is still a receipt. */
function format(texts: Intl.DateTimeFormat, time: IsoTime): string {
  const date = new Date(time);
  return Number.isNaN(date.getTime()) ? "" : texts.format(date);
}
