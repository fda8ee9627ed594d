import { ChartColumn } from "lucide-react";
import { type ChartColumn as Column, ColumnChart } from "#app/widgets/ColumnChart";
import { barPercent } from "#app/widgets/chartRules";
import { EmptyState } from "#app/widgets/EmptyState";
import { SectionCard } from "#app/widgets/SectionCard";
import { groupedQuantity } from "#core/db/money/groupedNumbers";
import { roundTo } from "#core/db/money/numbers";
import { salesCountText } from "#pos/sales/saleTextRules";
import styles from "./AnalyticsCard.module.css";
import { evolutionAdvice, hourAdvice, solesText } from "./adviceRules";
import type { SalesAnalytics } from "./useSalesAnalytics";

interface SalesEvolutionCardProps {
  analytics: SalesAnalytics;
  rangeLabel: string;
}

const leastColumn = 6;

/** The period as columns: hours of a day, days, or the months of a year. */
export function SalesEvolutionCard({ analytics, rangeLabel }: SalesEvolutionCardProps) {
  const { isDailyView, isByMonth, totalSalesAmount, totalTransactions } = analytics;
  const [title, subtitle] = titlesOf(analytics);
  const columns = isDailyView ? hourColumns(analytics) : dayColumns(analytics);
  return (
    <SectionCard
      title={title}
      subtitle={subtitle}
      actions={<strong>{solesText(totalSalesAmount)} acumulado</strong>}
    >
      <p className={styles.range}>{rangeLabel}</p>
      {columns.length > 0 ? (
        <ColumnChart
          key={rangeLabel}
          label={title}
          columns={columns}
          latestKey={analytics.latestDateKey}
        />
      ) : (
        <EmptyState icon={ChartColumn} title="No se registraron ventas en el período." />
      )}
      <footer className={styles.footer}>
        <p>
          Detalle diario: <strong>{solesText(totalSalesAmount)}</strong> · {totalTransactions}{" "}
          {totalTransactions === 1 ? "transacción" : "transacciones"}
        </p>
        <p className={styles.advice}>
          {isDailyView
            ? hourAdvice(analytics.salesByHourData)
            : evolutionAdvice(analytics.salesByDayData, isByMonth)}
        </p>
      </footer>
    </SectionCard>
  );
}

function titlesOf({ isDailyView, isByMonth }: SalesAnalytics): readonly [string, string] {
  if (isDailyView) {
    return [
      "Evolución por Horas de Ventas",
      "Identifica las horas pico de mayor facturación en caja",
    ];
  }
  return isByMonth
    ? ["Evolución Mensual de Ventas", "Identifica los meses de mayor facturación comercial del año"]
    : [
        "Evolución Diaria de Ventas",
        "Identifica los días de mayor facturación para planificar reposición de stock",
      ];
}

const hourColumns = ({ salesByHourData, maxHourSales }: SalesAnalytics): Column[] =>
  salesByHourData.map((slot) => ({
    key: slot.label,
    lines: [slot.label, salesCountText(slot.count)],
    ...heightOf(slot, maxHourSales),
  }));

const dayColumns = ({ salesByDayData, maxDaySales }: SalesAnalytics): Column[] =>
  salesByDayData.map((bucket) => {
    const { dateKey, weekday, dayNum, monthStr, count } = bucket;
    const date = dayNum ? `${dayNum} ${monthStr}` : monthStr;
    return {
      key: dateKey,
      lines: [weekday.toUpperCase(), date, salesCountText(count)],
      ...heightOf(bucket, maxDaySales),
    };
  });

interface Part {
  readonly total: number;
  readonly count: number;
  readonly isPeak: boolean;
}

const heightOf = ({ total, count, isPeak }: Part, highest: number) => ({
  text: `S/${groupedQuantity(roundTo(total, 0))}`,
  percent: barPercent(total, highest, leastColumn),
  isPeak,
  tip: `${solesText(total)} · ${salesCountText(count)}`,
});
