/*
 * Puts together the top of the reports page: title, choice of store, period, export and, below
 * them, a notice and date fields when they apply. Nearly everything is read from and changed
 * through the one reports object, so the header holds no state of its own. The store chosen there
 * may differ from the one in which the user works, and the notice offers the way back.
 */
import { ConsultationNotice } from "#app/widgets/ConsultationNotice";
import { listedStoreName } from "#app/widgets/displayNameRules";
import { PageHeader } from "#app/widgets/PageHeader";
import { SelectField } from "#app/widgets/SelectField";
import { type Tab, TabBar } from "#app/widgets/TabBar";
import { DayRangeFields } from "./DayRangeFields";
import { ReportExportAction } from "./exports/ReportExportAction";
import styles from "./ReportsHeader.module.css";
import type { ReportPeriod } from "./reportPeriodRules";
import type { ReportData } from "./reportService";
import type { Reports } from "./useReports";

/**
 * The ids go to changePeriod as they are. CUSTOM also makes the header show the two date fields.
 */
const periods: readonly Tab<ReportPeriod>[] = [
  { id: "TODAY", label: "Hoy" },
  { id: "YESTERDAY", label: "Ayer" },
  { id: "WEEK", label: "Esta semana" },
  { id: "MONTH", label: "Este mes" },
  { id: "CUSTOM", label: "Fechas" },
  { id: "ALL", label: "Histórico" },
];

interface ReportsHeaderProps {
  reports: Reports;
  own: ReportData;
  onBack: () => void;
}

/**
 * The tabs and the date fields share changePeriod: a tab sends only the period, a date field only
 * its own day. The export action is keyed by the active report, so switching reports mounts it
 * anew and drops any state it held.
 */
export function ReportsHeader({ reports, own, onBack }: ReportsHeaderProps) {
  const { period, changePeriod, chainTenants, currentStoreId } = reports;
  return (
    <>
      <PageHeader
        title="Reportes & Balances"
        onBack={onBack}
        actions={
          <>
            {chainTenants.length > 1 && (
              <div className={styles.store}>
                <SelectField
                  label="Tienda"
                  isLabelHidden
                  options={chainTenants.map((store) => ({
                    value: store.id,
                    label: `${listedStoreName(store, chainTenants)} ${store.id === currentStoreId ? "(Sede Actual)" : "(Consulta)"}`,
                  }))}
                  value={reports.selectedBranchId}
                  onChange={reports.setSelectedBranchId}
                />
              </div>
            )}
            <TabBar
              tabs={periods}
              activeTab={period}
              onTabChange={(chosen) => changePeriod({ period: chosen })}
            />
            <ReportExportAction key={reports.activeSubModule} reports={reports} own={own} />
          </>
        }
      />
      {reports.isConsultingOtherBranch && (
        <ConsultationNotice
          store={
            reports.selectedBranch
              ? listedStoreName(reports.selectedBranch, chainTenants, "Otra sede")
              : "Otra sede"
          }
          onBack={reports.resetToCurrentBranch}
        />
      )}
      {period === "CUSTOM" && (
        <div className={styles.dates}>
          <DayRangeFields range={reports} onChange={changePeriod} endLabel="hasta" />
        </div>
      )}
    </>
  );
}
