/*
 * Shows what the sales of a period brought in, what the goods cost and what was left, first as
 * three cards and then by product category. The figures arrive worked out in the metrics; this
 * code only picks them and turns them into text. The table and the phone rows draw on the same
 * category rows and share the profit cell, so both layouts agree.
 */
import { ChartPie } from "lucide-react";
import { EmptyState } from "#app/widgets/EmptyState";
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { ListSection } from "#app/widgets/ListSection";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { groupedMoney } from "#core/db/money/groupedNumbers";
import {
  type CategoryProfit,
  marginDetail,
  marginText,
  profitText,
  withIgvText,
  withoutCostText,
} from "../metrics/profitRules";
import type { ReportMetrics } from "../metrics/reportMetricRules";
import styles from "./CostsProfitTab.module.css";

/**
 * Categories serve as row keys, so each may appear only once in the breakdown.
 */
export function CostsProfitTab({ metrics }: { metrics: ReportMetrics }) {
  const { grossSalesMetrics, cogsProfitMetrics, categoryProfitability } = metrics;
  // The gross profit can be null, so it goes through profitText rather than straight into
  // groupedMoney. The sales without a cost are handed to marginDetail along with the margin they
  // bear on.
  const { totalCostOfGoodsSold, grossProfit, grossMarginPct, salesWithoutCost } = cogsProfitMetrics;
  return (
    <>
      <KpiBand>
        <KpiCard
          label="Ingresos Totales (Ventas)"
          value={groupedMoney(grossSalesMetrics.totalGrossSales)}
          detail="Facturación del período"
          variant="brand"
        />
        <KpiCard
          label="Costo Mercadería Vendida (COGS)"
          value={groupedMoney(totalCostOfGoodsSold)}
          detail="Costo de insumos y elaboración"
          variant="danger"
        />
        <KpiCard
          label="Utilidad Bruta Estimada"
          value={profitText(grossProfit)}
          detail={marginDetail(
            `Margen promedio: ${marginText(grossMarginPct)} · ${withIgvText}`,
            salesWithoutCost,
          )}
          variant="success"
        />
      </KpiBand>
      <ListSection
        title="Rentabilidad por Categoría de Producto"
        detail="Compara qué líneas de producto generan mayor margen de ganancia"
      >
        <RecordList
          label="Rentabilidad por categoría"
          items={categoryProfitability}
          keyOf={({ category }) => category}
          columns={columns}
          phoneRow={(row) => ({
            title: row.category,
            subtitle: `Venta ${groupedMoney(row.sales)} · Costo ${groupedMoney(row.cost)}`,
            trailing: <Profit {...row} />,
            more: marginDetail(`Margen ${marginText(row.margin)}`, row.salesWithoutCost),
          })}
          empty={<EmptyState icon={ChartPie} title="Sin datos para el período seleccionado." />}
        />
      </ListSection>
    </>
  );
}

/**
 * Declared below the component that uses it, which works because rendering starts only after the
 * whole module has been evaluated.
 */
const columns: readonly Column<CategoryProfit>[] = [
  { title: "Categoría", cell: ({ category }) => <strong>{category}</strong> },
  {
    title: "Venta Total",
    isNumeric: true,
    // The note on sales without a cost stands under the sales figure, next to the amount it
    // qualifies.
    cell: ({ sales, salesWithoutCost }) => (
      <CellLines title={groupedMoney(sales)} detail={withoutCostText(salesWithoutCost)} />
    ),
  },
  {
    title: "Costo Total",
    isNumeric: true,
    cell: ({ cost }) => <span className={styles.cost}>{groupedMoney(cost)}</span>,
  },
  { title: "Utilidad (S/)", isNumeric: true, cell: (row) => <Profit {...row} /> },
  { title: "Margen (%)", isNumeric: true, cell: ({ margin }) => marginText(margin) },
];

/**
 * Number turns a null profit into 0, so only a real loss takes the cost style: -3.5 does, while 0
 * and null keep the profit style.
 */
const Profit = ({ profit }: Pick<CategoryProfit, "profit">) => (
  <strong className={Number(profit) < 0 ? styles.cost : styles.profit}>{profitText(profit)}</strong>
);
