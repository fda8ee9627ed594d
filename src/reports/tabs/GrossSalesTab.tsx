/*
 * Shows the gross sales of a period split into net amount and tax, the gross profit, and how the
 * sales spread over the parts of the day. All sums come from the metrics, and only the share of
 * each part of the day is worked out while rendering.
 */
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { SectionCard } from "#app/widgets/SectionCard";
import { groupedMoney } from "#core/db/money/groupedNumbers";
import {
  marginDetail,
  marginText,
  profitText,
  sharePercent,
  withIgvText,
} from "../metrics/profitRules";
import type { ReportMetrics } from "../metrics/reportMetricRules";
import { ShareCard, ShareCards } from "./ShareCard";

/**
 * The net subtotal and the tax are two parts of the first card's total and add up to it. The
 * profit card shares its margin helpers with the costs tab, so the wording stays the same in both.
 */
export function GrossSalesTab({ metrics }: { metrics: ReportMetrics }) {
  const { grossSalesMetrics, cogsProfitMetrics, hourlyBreakdown, salesCount } = metrics;
  const { totalGrossSales, subtotalNet, taxAmount } = grossSalesMetrics;
  const { grossProfit, grossMarginPct, salesWithoutCost } = cogsProfitMetrics;
  return (
    <>
      <KpiBand>
        <KpiCard
          label="Ventas Totales Brutas"
          value={groupedMoney(totalGrossSales)}
          detail={`${salesCount} comprobantes emitidos`}
          variant="brand"
        />
        <KpiCard
          label="Subtotal Neto (Sin IGV)"
          value={groupedMoney(subtotalNet)}
          detail="Base imponible"
        />
        <KpiCard label="IGV Recaudado" value={groupedMoney(taxAmount)} detail="Impuesto fiscal" />
        <KpiCard
          label="Ganancia Bruta"
          value={profitText(grossProfit)}
          detail={marginDetail(
            `${marginText(grossMarginPct)} de margen sobre ventas · ${withIgvText}`,
            salesWithoutCost,
          )}
          variant="success"
        />
      </KpiBand>
      <SectionCard
        title="Distribución por Franjas Horarias"
        subtitle="Comportamiento de compra de los clientes a lo largo del día"
      >
        <ShareCards>
          {hourlyBreakdown.map(({ id, label, total, count }) => {
            // Measured against the total of the whole period, not against the strongest part of
            // the day. The text and the bar use this one value, so they cannot differ.
            const share = sharePercent(total, totalGrossSales);
            return (
              <ShareCard
                key={id}
                title={label}
                share={`${share}%`}
                amount={groupedMoney(total)}
                details={[`${count} ventas realizadas`]}
                percent={Number(share)}
              />
            );
          })}
        </ShareCards>
      </SectionCard>
    </>
  );
}
