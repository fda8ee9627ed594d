import { addDays, displayDate, monthNames } from "#core/calendar";

export type AnalyticsPeriod = "TODAY" | "YESTERDAY" | "WEEK" | "MONTH" | "YEAR" | "CUSTOM_RANGE";

/** Days; empty where somebody emptied the field. */
export interface DayBounds {
  readonly startDate: string;
  readonly endDate: string;
}

export function boundsOfPreset(
  preset: Exclude<AnalyticsPeriod, "CUSTOM_RANGE">,
  today: string,
): DayBounds {
  const yesterday = addDays(today, -1);
  const firstDays = {
    TODAY: today,
    YESTERDAY: yesterday,
    WEEK: addDays(today, -6),
    MONTH: `${today.slice(0, 7)}-01`,
    YEAR: `${today.slice(0, 4)}-01-01`,
  };
  return { startDate: firstDays[preset], endDate: preset === "YESTERDAY" ? yesterday : today };
}

/** What the charts and the workbook say about their time. */
export function analyticsRangeLabel(
  period: AnalyticsPeriod,
  { startDate, endDate }: DayBounds,
): string {
  const [year = "", month = "", day = ""] = endDate.split("-");
  const monthName = monthNames[Number(month) - 1] ?? "";
  switch (period) {
    case "TODAY":
      return "Jornada de Hoy · Desglose horario";
    case "YESTERDAY":
      return "Jornada de Ayer · Desglose horario";
    case "WEEK":
      return "Semana en curso · Últimos 7 días";
    case "MONTH":
      return `${monthName} · ${startDate.slice(8)}–${day} ${monthName.slice(0, 3).toLowerCase()} ${year}`;
    case "YEAR":
      return `Año ${year} · Enero – Diciembre`;
    case "CUSTOM_RANGE":
      return `Rango: ${displayDate(startDate)} a ${displayDate(endDate)}`;
  }
}
