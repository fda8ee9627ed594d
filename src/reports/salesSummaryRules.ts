import { monthNames } from "#core/calendar";
import { centsToSoles, type Soles, sumCents } from "#core/db/money/cents";
import { percentOf } from "#core/db/money/numbers";
import { divideSoles } from "#core/db/money/soles";
import type { DocumentType, Sale } from "#core/db/records/sale";
import { saleBasics } from "./saleFigureRules";

/** What the sales come to, and how much of it went on each kind of tax document. */
export function salesSummary(sales: readonly Sale[]) {
  const totalSalesAmount = totalOf(sales);
  const ofType = (type: DocumentType) => sales.filter((sale) => sale.documentType === type);
  const boletas = ofType("BOLETA");
  const facturas = ofType("FACTURA");
  const totalBoletasAmount = totalOf(boletas);
  const totalFacturasAmount = totalOf(facturas);
  return {
    totalSalesAmount,
    totalTransactions: sales.length,
    averageTicket: sales.length > 0 ? divideSoles(totalSalesAmount, sales.length) : 0,
    boletas,
    facturas,
    totalBoletasAmount,
    totalFacturasAmount,
    boletasPercentage: percentageOf(totalBoletasAmount, totalSalesAmount),
    facturasPercentage: percentageOf(totalFacturasAmount, totalSalesAmount),
  };
}

export interface TimeSlot {
  readonly label: string;
  /** The first hour and the one after the last. */
  readonly start: number;
  readonly end: number;
  readonly total: Soles;
  readonly count: number;
  readonly percentage: number;
  /** Nothing sold more. */
  readonly isPeak: boolean;
}

/** When the shop sells, in slots of three hours from six on. Who sells earlier, as bakers do, has one more for that. */
export function salesByTimeSlot(sales: readonly Sale[], total: Soles): TimeSlot[] {
  const opensEarly = sales.some((sale) => saleBasics(sale).hour < 6);
  const slots = [...(opensEarly ? [0] : []), 6, 9, 12, 15, 18, 21].map((start) => {
    const end = Math.max(6, start + 3);
    const inSlot = sales.filter((sale) => {
      const { hour } = saleBasics(sale);
      return hour >= start && hour < end;
    });
    const slotTotal = totalOf(inSlot);
    return {
      label: `${fullHour(start)}–${fullHour(end)}`,
      start,
      end,
      total: slotTotal,
      count: inSlot.length,
      percentage: total > 0 ? percentOf(slotTotal, total, 0) : 0,
    };
  });
  const highest = Math.max(...slots.map((slot) => slot.total));
  return slots.map((slot) => ({ ...slot, isPeak: highest > 0 && slot.total === highest }));
}

/** A year of bars, January first. */
export const monthsOfYear = (year: number) =>
  monthNames.map((name, index) => {
    const monthName = name.slice(0, 3);
    const monthNum = String(index + 1).padStart(2, "0");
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

export const totalOf = (sales: readonly Sale[]): Soles =>
  centsToSoles(sumCents(sales.map((sale) => saleBasics(sale).total)));

const percentageOf = (part: Soles, whole: Soles): number => (whole > 0 ? (part / whole) * 100 : 0);

const fullHour = (hour: number): string => `${String(hour).padStart(2, "0")}:00`;
