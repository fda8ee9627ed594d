import { limaDate, startOfDay } from "#core/calendar";
import { type Cents, centsToSoles, subtractCents, sumCents, toCents } from "#core/db/money/cents";
import { periodTimelineChart } from "#documents/excelExport/exportChartRules";
import type { ExportDefinition } from "#documents/excelExport/exportDefinitionRules";
import type { ExportRange } from "#documents/excelExport/exportPeriodRules";
import { firstDayOf, type GoalMonth, monthAfter, monthOfDay } from "./goalMonthRules";
import { dailySalesEvolution } from "./monthSalesRules";
import type { LookedAtStore, SalesGoalService } from "./salesGoalService";

/** A day of the store. */
export interface GoalRow {
  readonly date: string;
  readonly tickets: number;
  readonly sold: Cents;
  /** Of the whole month; 0 when there is none. */
  readonly goal: Cents;
}

/** Every day of the period that has begun. */
export async function loadGoalRows(
  goals: SalesGoalService,
  store: LookedAtStore,
  range: ExportRange,
  now = new Date(),
): Promise<GoalRow[]> {
  const rows: GoalRow[] = [];
  const isAsked = (month: GoalMonth) => {
    const start = startOfDay(firstDayOf(month));
    return start < range.to && start <= now;
  };
  // One month after the other: a year's sales at once would fill the memory of a tablet.
  for (let month = monthOfDay(limaDate(range.from)); isAsked(month); month = monthAfter(month)) {
    const sales = await goals.getStoreSalesForMonth(store.storeId, month);
    const goal = toCents((await goals.getStoreGoal(store, month))?.targetAmount ?? 0);
    for (const { date, amount, count } of dailySalesEvolution(sales, month)) {
      if (date <= limaDate(now)) rows.push({ date, tickets: count, sold: toCents(amount), goal });
    }
  }
  return rows;
}

export const goalsExport: ExportDefinition<GoalRow> = {
  report: "Metas de venta",
  filePrefix: "metas_venta",
  columns: [
    { key: "fecha", header: "Fecha", kind: "date" },
    { key: "tickets", header: "Tickets", kind: "integer" },
    { key: "vendido", header: "Vendido", kind: "money" },
    { key: "acumulado", header: "Acumulado del mes", kind: "money", total: "none" },
    { key: "meta", header: "Meta del mes", kind: "money", total: "none" },
    { key: "avance", header: "Avance de la meta", kind: "percent" },
  ],
  dateOf: ({ date }) => date,
  toRows(days) {
    let soFar: Cents = 0;
    return days.map(({ date, tickets, sold, goal }) => {
      soFar = sumCents([soFar, sold]);
      return {
        fecha: date,
        tickets,
        vendido: centsToSoles(sold),
        acumulado: centsToSoles(soFar),
        ...(goal > 0 && { meta: centsToSoles(goal), avance: soFar / goal }),
      };
    });
  },
  summary: {
    columns: [
      { key: "mes", header: "Mes", kind: "text" },
      { key: "meta", header: "Meta", kind: "money" },
      { key: "vendido", header: "Vendido", kind: "money" },
      { key: "diferencia", header: "Diferencia", kind: "formula", formula: "{vendido}-{meta}" },
      { key: "avance", header: "Avance", kind: "percent" },
    ],
    row({ name }, days) {
      const goal = goalOf(days);
      const sold = soldOn(days);
      return {
        mes: name,
        meta: centsToSoles(goal),
        vendido: centsToSoles(sold),
        diferencia: centsToSoles(subtractCents(sold, goal)),
        ...(goal > 0 && { avance: sold / goal }),
      };
    },
  },
  charts: [
    {
      id: "vendido",
      label: "Vendido por día o por mes",
      kinds: ["line", "bar"],
      build: (days, kind, context) =>
        periodTimelineChart(
          days,
          kind,
          context,
          { dayTitle: "Vendido por día", monthTitle: "Vendido por mes", seriesName: "Vendido" },
          ({ date }) => date,
          ({ sold }) => sold,
        ),
    },
    {
      id: "meta_vs_vendido",
      label: "Meta y vendido por mes",
      kinds: ["bar", "line"],
      build: (_days, kind, { months, groups }) => ({
        kind,
        title: "Meta y vendido por mes",
        categoryHeader: "Mes",
        categories: months.map(({ name }) => name),
        series: [
          { name: "Meta", values: groups.map((days) => centsToSoles(goalOf(days))) },
          { name: "Vendido", values: groups.map((days) => centsToSoles(soldOn(days))) },
        ],
      }),
    },
  ],
};

const goalOf = ([first]: readonly GoalRow[]): Cents => first?.goal ?? 0;

const soldOn = (days: readonly GoalRow[]): Cents => sumCents(days.map(({ sold }) => sold));
