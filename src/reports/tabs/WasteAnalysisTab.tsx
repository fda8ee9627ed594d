import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { SectionCard } from "#app/widgets/SectionCard";
import type { ChartColour } from "#app/widgets/ShareBar";
import { groupedMoney } from "#core/db/money/groupedNumbers";
import { sharePercent } from "../metrics/profitRules";
import type { ReportMetrics } from "../metrics/reportMetricRules";
import type { WasteGroupId } from "../metrics/wasteMetricRules";
import { ShareCard, ShareCards } from "./ShareCard";

const colours: Readonly<Record<WasteGroupId, ChartColour>> = {
  FALLA_OPERATIVA: "warning",
  ROTURA: "danger",
  VENCIMIENTO: "sun",
  MUESTRA: "brand",
  MERMA_DESPACHO: "info",
  OTRO: "ink",
};

export function WasteAnalysisTab({ metrics }: { metrics: ReportMetrics }) {
  const { totalWasteCost, totalWasteUnits, wasteRecordsCount, wasteByReason, topReasonLabel } =
    metrics.wasteMetrics;
  return (
    <>
      <KpiBand>
        <KpiCard
          label="Pérdida Monetaria Total"
          value={groupedMoney(totalWasteCost)}
          detail="En el período seleccionado"
          variant="danger"
        />
        <KpiCard
          label="Artículos Descartados"
          value={`${totalWasteUnits} unidades`}
          detail={`En ${wasteRecordsCount} registros de merma`}
        />
        <KpiCard label="Causa Principal" value={topReasonLabel} detail="Mayor impacto en costo" />
      </KpiBand>
      <SectionCard
        title="Distribución de Mermas por Motivo"
        subtitle="Identifica dónde se originan las mayores pérdidas del negocio"
      >
        <ShareCards>
          {wasteByReason.map(({ id, label, total, count }) => {
            const share = sharePercent(total, totalWasteCost);
            return (
              <ShareCard
                key={id}
                title={label}
                amount={groupedMoney(total)}
                details={[`${count} artículos descartados`, `Impacto ${share}%`]}
                percent={Number(share)}
                colour={colours[id]}
              />
            );
          })}
        </ShareCards>
      </SectionCard>
    </>
  );
}
