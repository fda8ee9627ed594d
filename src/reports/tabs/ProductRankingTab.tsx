/*
 * Shows on which weekdays a period sold most and which products brought in the most money. The
 * banner and the column chart share one peak day, and the product bars are measured against the
 * best product. Order, totals and highest values come ready from the metrics, so this code only
 * cuts, scales and labels them.
 */
import { Package } from "lucide-react";
import { ColumnChart } from "#app/widgets/ColumnChart";
import { barPercent } from "#app/widgets/chartRules";
import { EmptyState } from "#app/widgets/EmptyState";
import { SectionCard } from "#app/widgets/SectionCard";
import { ShareBars } from "#app/widgets/ShareBars";
import { groupedMoney, groupedQuantity } from "#core/db/money/groupedNumbers";
import { roundTo } from "#core/db/money/numbers";
import type { ReportMetrics } from "../metrics/reportMetricRules";
import { HighlightBanner } from "./HighlightBanner";
import styles from "./ProductRankingTab.module.css";

/**
 * Cuts the ranking after it was ordered, so the position in the list plus one is the rank.
 */
const listedProducts = 15;
/**
 * In percent, so that a day with few or no sales still has a visible column. Product bars have no
 * such minimum.
 */
const leastColumn = 6;

export function ProductRankingTab({ metrics }: { metrics: ReportMetrics }) {
  // The peak day has to be the very object that stands in the list of weekdays, since the chart
  // finds it with ===. A copy would match no column. When two days are equal, only that one is
  // marked.
  const { topProductsRanking, maxProductRevenue, salesByDayOfWeek, maxDayOfWeekTotal, peakDay } =
    metrics.rankingMetrics;
  // Without sales there is still a peak day object, with a total of 0, so the total decides
  // whether a banner or a marked column appears.
  return (
    <>
      {peakDay.total > 0 && (
        <HighlightBanner
          label="Día con Mayor Venta"
          title={
            <>
              Los días <strong>{peakDay.name}</strong> son los más fuertes de la semana
            </>
          }
          figure={["Pico Semanal", groupedMoney(peakDay.total)]}
        >
          Acumulan <strong>{groupedMoney(peakDay.total)}</strong> con {peakDay.count} compras en
          este período.
        </HighlightBanner>
      )}
      <SectionCard
        title="Ventas por Día de la Semana"
        subtitle="Identifica qué días de la semana hay mayor movimiento comercial para planificar compras y producción"
      >
        <ColumnChart
          label="Ventas por día de la semana"
          columns={salesByDayOfWeek.map((day) => ({
            key: day.name,
            lines: [day.name, `${day.count} vtas`],
            text: `S/ ${groupedQuantity(roundTo(day.total, 0))}`,
            percent: Math.max(leastColumn, barPercent(day.total, maxDayOfWeekTotal, leastColumn)),
            isPeak: day === peakDay && day.total > 0,
          }))}
        />
      </SectionCard>
      <SectionCard
        title="Ranking de Productos Más Vendidos"
        subtitle="Ordenados por mayor recaudación en soles y volumen de unidades"
      >
        {topProductsRanking.length > 0 ? (
          <>
            <ShareBars
              label="Productos más vendidos"
              shares={topProductsRanking.slice(0, listedProducts).map((product, index) => ({
                key: product.id,
                name: `${index + 1}. ${product.name}`,
                detail: `(${product.category})`,
                texts: [
                  `Unidades ${product.unitsSold} un.`,
                  `Recaudado ${groupedMoney(product.totalRevenue)}`,
                ],
                percent: barPercent(product.totalRevenue, maxProductRevenue, 0),
              }))}
            />
            <p className={styles.hint}>Unidades del stock: un paquete x6 cuenta como 6</p>
          </>
        ) : (
          <EmptyState
            icon={Package}
            title="No hay ventas de productos en el período seleccionado."
          />
        )}
      </SectionCard>
    </>
  );
}
