import { monthNames, weekdayNames, weekdayOf } from "#core/calendar";
import { groupedMoney } from "#core/db/money/groupedNumbers";
import { salesCountText } from "#pos/sales/saleTextRules";
import type { TimeSlot } from "../salesSummaryRules";
import type { AnalyticsPeriod } from "./analyticsPeriodRules";
import type { PeriodBucket } from "./salesEvolutionRules";

/** S/12.50: these charts leave no space for one. */
export const solesText = (amount: number): string => groupedMoney(amount, "S/");

type Peak = Pick<PeriodBucket, "total" | "count" | "isPeak">;

const peakText = ({ total, count }: Peak): string =>
  `con ${solesText(total)} (${salesCountText(count)})`;

/** What to make of the busiest hours of a day. */
export function hourAdvice(slots: readonly TimeSlot[]): string {
  const peak = slots.find(({ isPeak }) => isPeak);
  return peak
    ? `${peak.label}, concentración pico de ventas ${peakText(peak)}. Refuerza la atención en caja.`
    : "Atención continua en mostrador para registrar todas las transacciones.";
}

/** What to make of the best month of a year, or the best day of a shorter time. */
export function evolutionAdvice(buckets: readonly PeriodBucket[], isByMonth: boolean): string {
  const peak = buckets.find(({ isPeak }) => isPeak);
  if (isByMonth) {
    return peak
      ? `${monthNames[Number(peak.dateKey.slice(5)) - 1]}, concentración pico de ventas del año ${peakText(peak)}. Planifica abastecimiento estacional.`
      : "Monitorea el comportamiento intermensual para proyectar metas comerciales.";
  }
  return peak
    ? `${weekdayNames[weekdayOf(peak.dateKey)]}, concentración pico de ventas ${peakText(peak)}. Anticipa la reposición de stock.`
    : "Mantén la reposición de mostrador balanceada a lo largo del período comercial.";
}

const slotAdvices: Readonly<
  Record<AnalyticsPeriod, (label: string, total: string, share: number) => string>
> = {
  TODAY: (label, total, share) =>
    `Jornada de hoy: El promedio de ventas muestra mayor concentración entre las ${label} con ${total} (${share}% de las ventas de hoy).`,
  YESTERDAY: (label, total, share) =>
    `Jornada de ayer: El horario de mayor facturación se registró entre las ${label} con ${total} (${share}% de las ventas de ayer).`,
  WEEK: (label, total, share) =>
    `Promedio semanal: Durante esta semana, el mayor volumen de operaciones se concentra entre las ${label}, acumulando ${total} (${share}% del total semanal).`,
  MONTH: (label, total, share) =>
    `Promedio mensual: En este mes, la franja de mayor afluencia promedio histórica es de ${label}, concentrando ${total} (${share}% de la facturación del mes).`,
  YEAR: (label, _total, share) =>
    `Promedio anual: A lo largo del año en curso, el flujo horario líder se mantiene entre las ${label}, aportando el ${share}% de la facturación global acumulada.`,
  CUSTOM_RANGE: (label, total, share) =>
    `Período personalizado: La franja horaria más activa en caja es de ${label} con ${total} (${share}% del total seleccionado).`,
};

/** When more cashiers are needed. */
export function slotAdvice(slots: readonly TimeSlot[], period: AnalyticsPeriod): string {
  const peak = slots.find(({ isPeak }) => isPeak);
  return peak
    ? slotAdvices[period](peak.label, solesText(peak.total), peak.percentage)
    : "Monitorea las franjas horarias con mayor afluencia para reforzar cajeros en los momentos clave.";
}

/** The round figure at the end of the scale. */
export const slotScale = (highest: number): number => Math.max(200, Math.ceil(highest / 50) * 50);
