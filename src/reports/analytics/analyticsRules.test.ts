import { expect, test } from "vitest";
import { testSale } from "../../../testing/records";
import { salesByTimeSlot } from "../salesSummaryRules";
import { evolutionAdvice, hourAdvice, slotAdvice, slotScale } from "./adviceRules";
import { type AnalyticsPeriod, analyticsRangeLabel, boundsOfPreset } from "./analyticsPeriodRules";
import { findPeriodSales } from "./periodSalesRules";
import { salesByDay, salesByMonth } from "./salesEvolutionRules";

test.each<[Exclude<AnalyticsPeriod, "CUSTOM_RANGE">, string, string]>([
  ["TODAY", "2026-03-01 2026-03-01", "Jornada de Hoy · Desglose horario"],
  ["YESTERDAY", "2026-02-28 2026-02-28", "Jornada de Ayer · Desglose horario"],
  ["WEEK", "2026-02-23 2026-03-01", "Semana en curso · Últimos 7 días"],
  ["MONTH", "2026-03-01 2026-03-01", "Marzo · 01–01 mar 2026"],
  ["YEAR", "2026-01-01 2026-03-01", "Año 2026 · Enero – Diciembre"],
])("on the first of March %s means %s", (preset, days, label) => {
  const bounds = boundsOfPreset(preset, "2026-03-01");
  expect(`${bounds.startDate} ${bounds.endDate}`).toBe(days);
  expect(analyticsRangeLabel(preset, bounds)).toBe(label);
});

const sold = (createdAt: string, totalAmount = 9) => testSale({ createdAt, totalAmount });

test("a short range lists every day, a long one those that sold, and equal days are both the peak", () => {
  const sales = [sold("2026-03-02T04:30:00.000Z"), sold("2026-03-03"), sold("2026-03-04", 1)];
  const range = (endDate: string) => salesByDay(sales, { startDate: "2026-03-01", endDate });
  const month = range("2026-03-31");
  expect(month).toHaveLength(31);
  expect(month[0]).toEqual({
    ...{ dateKey: "2026-03-01", weekday: "Dom", dayNum: "01", monthStr: "mar", label: "Dom 01" },
    ...{ total: 9, count: 1, isPeak: true },
  });
  expect(month.filter(({ isPeak }) => isPeak).map(({ dayNum }) => dayNum)).toEqual(["01", "03"]);
  expect(range("2026-04-01").map(({ dayNum }) => dayNum)).toEqual(["01", "03", "04"]);
});

test("the advice names the peak, or says what to do without one", () => {
  const sales = [sold("2026-03-06T20:00:00.000Z", 1234.5)];
  const days = salesByDay(sales, { startDate: "2026-03-01", endDate: "2026-03-31" });
  const slots = salesByTimeSlot(sales, 1234.5);
  expect([
    evolutionAdvice(days, false),
    evolutionAdvice(salesByMonth(sales, "2026"), true),
    hourAdvice(slots),
    slotAdvice(slots, "WEEK"),
  ]).toEqual([
    "Viernes, concentración pico de ventas con S/1,234.50 (1 venta). Anticipa la reposición de stock.",
    "Marzo, concentración pico de ventas del año con S/1,234.50 (1 venta). Planifica abastecimiento estacional.",
    "15:00–18:00, concentración pico de ventas con S/1,234.50 (1 venta). Refuerza la atención en caja.",
    "Promedio semanal: Durante esta semana, el mayor volumen de operaciones se concentra entre las 15:00–18:00, acumulando S/1,234.50 (100% del total semanal).",
  ]);
  expect(evolutionAdvice([], false)).toBe(
    "Mantén la reposición de mostrador balanceada a lo largo del período comercial.",
  );
  expect([120, 437.2, 450].map(slotScale)).toEqual([200, 450, 450]);
});

test("a receipt is found as the table shows it, without its zeros, and by its cashier", () => {
  const sales = Array.from({ length: 80 }, (_, index) =>
    testSale({ id: String(index), correlative: index, cashierName: index ? "Rosa" : "José Ñahui" }),
  );
  expect(findPeriodSales(sales, " ")).toHaveLength(50);
  const found = (search: string) => findPeriodSales(sales, search).map(({ id }) => id);
  expect([found("b001-000077"), found("B001-77"), found("jose")]).toEqual([["77"], ["77"], ["0"]]);
});
