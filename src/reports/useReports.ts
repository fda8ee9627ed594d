import { useMemo, useState } from "react";
import { storeGroupOf } from "#admin/stores/storeScopeRules";
import { useSession } from "#app/session";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import { addDays, limaDate } from "#core/calendar";
import type { TenantId } from "#core/db/records/ids";
import { reportMetrics } from "./metrics/reportMetricRules";
import { useServiceLineCosts } from "./metrics/useServiceLineCosts";
import { type PeriodChoice, reportSpan } from "./reportPeriodRules";
import type { ReportData } from "./reportService";
import { useReportData } from "./useReportData";
import { useSalesTally } from "./useSalesTally";

export type ReportTab =
  "GROSS_SALES" | "COSTS_PROFIT" | "WASTE_ANALYSIS" | "PAYMENT_FLOW" | "PRODUCT_RANKING_DAYS";

/** What the reports show, of which store and when. `own` are the records of the store that somebody works for. */
export function useReports(own: ReportData) {
  const { storeId: currentStoreId, store, stores } = useSession();
  const now = useMinuteClock();
  const [activeSubModule, setActiveSubModule] = useState<ReportTab>("GROSS_SALES");
  const [selectedBranchId, setSelectedBranchId] = useState<TenantId>(currentStoreId);
  const [choice, setChoice] = useState<PeriodChoice>(() => {
    const today = limaDate(now);
    return { period: "MONTH", startDate: addDays(today, -30), endDate: today };
  });

  const data = useReportData(own, selectedBranchId, reportSpan(choice, now));
  const tally = useSalesTally(
    data.sales,
    [data.state, selectedBranchId, ...Object.values(choice)].join(" "),
  );
  const serviceCosts = useServiceLineCosts(selectedBranchId, data.sales);
  const metrics = useMemo(
    () => tally && reportMetrics(tally, data.adjustments, data.products, serviceCosts),
    [tally, data.adjustments, data.products, serviceCosts],
  );
  const chainTenants = storeGroupOf(currentStoreId, stores);

  return {
    activeSubModule,
    setActiveSubModule,
    ...choice,
    changePeriod: (changes: Partial<PeriodChoice>) =>
      setChoice((current) => ({ ...current, ...changes })),
    chainTenants,
    currentStoreId,
    selectedBranchId,
    setSelectedBranchId,
    selectedBranch: chainTenants.find(({ id }) => id === selectedBranchId) ?? store,
    isConsultingOtherBranch: selectedBranchId !== currentStoreId,
    resetToCurrentBranch: () => setSelectedBranchId(currentStoreId),
    data,
    /** Null while the sales are being read or added up. */
    metrics: data.state === "READY" ? metrics : null,
  };
}

export type Reports = ReturnType<typeof useReports>;
