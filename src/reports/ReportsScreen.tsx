import type { ReactNode } from "react";
import { FailedState } from "#app/widgets/FailedState";
import { Loading } from "#app/widgets/Loading";
import { PageContainer } from "#app/widgets/PageContainer";
import { SectionCard } from "#app/widgets/SectionCard";
import { useAllLosses } from "#stock/waste/useAllLosses";
import type { ReportMetrics } from "./metrics/reportMetricRules";
import { ReportsHeader } from "./ReportsHeader";
import { ReportTabCards } from "./ReportTabCards";
import type { ReportData } from "./reportService";
import { CostsProfitTab } from "./tabs/CostsProfitTab";
import { GrossSalesTab } from "./tabs/GrossSalesTab";
import { PaymentFlowTab } from "./tabs/PaymentFlowTab";
import { ProductRankingTab } from "./tabs/ProductRankingTab";
import { WasteAnalysisTab } from "./tabs/WasteAnalysisTab";
import { type Reports, type ReportTab, useReports } from "./useReports";

interface ReportsScreenProps extends ReportData {
  onBackToApps: () => void;
}

/** What came in, what it cost, how people paid and what was thrown away, in any store of the business. */
export function ReportsScreen({ onBackToApps, ...records }: ReportsScreenProps) {
  const own = { ...records, adjustments: useAllLosses(records.adjustments) };
  const reports = useReports(own);
  return (
    <PageContainer>
      <ReportsHeader reports={reports} own={own} onBack={onBackToApps} />
      <ReportTabCards active={reports.activeSubModule} onSelect={reports.setActiveSubModule} />
      <ReportView reports={reports} />
    </PageContainer>
  );
}

const tabs: Readonly<Record<ReportTab, (props: { metrics: ReportMetrics }) => ReactNode>> = {
  GROSS_SALES: GrossSalesTab,
  COSTS_PROFIT: CostsProfitTab,
  WASTE_ANALYSIS: WasteAnalysisTab,
  PAYMENT_FLOW: PaymentFlowTab,
  PRODUCT_RANKING_DAYS: ProductRankingTab,
};

function ReportView({ reports }: { reports: Reports }) {
  const { data, metrics, activeSubModule } = reports;
  if (data.state === "FAILED") {
    return (
      <FailedState
        title="No se pudieron leer las ventas de esta sede"
        description="Sus registros no se abrieron en este equipo. Vuelve a intentarlo, o regresa a tu tienda."
        onAction={data.retry}
      />
    );
  }
  if (!metrics) {
    return (
      <SectionCard>
        <Loading
          label={
            data.state === "LOADING"
              ? "Cargando métricas y ventas de la sucursal seleccionada..."
              : "Sumando las ventas del período..."
          }
        />
      </SectionCard>
    );
  }
  const Tab = tabs[activeSubModule];
  return <Tab metrics={metrics} />;
}
