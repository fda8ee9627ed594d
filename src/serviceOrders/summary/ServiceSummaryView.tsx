/*
 * Shows the workshop's summary for a period chosen with chips, starting with the month. The page
 * has two waits in a row: first for the sales, then for the records that Summary reads with them.
 * The header and the chips stay usable during both.
 */
import { useState } from "react";
import { FilterChip } from "#app/widgets/FilterChip";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import type { Sale } from "#core/db/records/sale";
import {
  type ServiceSummaryPeriod,
  serviceSummaryPeriodLabels,
} from "../lists/serviceSummaryRules";
import { ServiceSummaryPanels } from "./ServiceSummaryPanels";
import styles from "./ServiceSummaryView.module.css";
import { useServiceSummary } from "./useServiceSummary";

interface ServiceSummaryViewProps {
  /** All of them, or null while some are on their way: the income would be too low. */
  sales: readonly Sale[] | null;
  onBack: () => void;
}

/**
 * Object.entries types its keys as plain strings, hence the cast. The chips appear in the order in
 * which the labels are declared.
 */
const periods = Object.entries(serviceSummaryPeriodLabels) as [ServiceSummaryPeriod, string][];

/** What the workshop did and brought in. */
export function ServiceSummaryView({ sales, onBack }: ServiceSummaryViewProps) {
  const [period, setPeriod] = useState<ServiceSummaryPeriod>("MONTH");
  return (
    <PageContainer>
      <PageHeader
        title="Resumen de servicio técnico"
        backLabel="Volver a órdenes"
        onBack={onBack}
      />
      <fieldset aria-label="Periodo" className={styles.periods}>
        {periods.map(([id, label]) => (
          <FilterChip
            key={id}
            label={label}
            isActive={id === period}
            onClick={() => setPeriod(id)}
          />
        ))}
      </fieldset>
      {sales ? <Summary sales={sales} period={period} /> : <Loading label={loadingText} />}
    </PageContainer>
  );
}

/**
 * Shared by both waits, so the text doesn't change when the sales arrive and the reading of orders
 * begins.
 */
const loadingText = "Cargando el resumen...";

interface SummaryProps {
  sales: readonly Sale[];
  period: ServiceSummaryPeriod;
}

/**
 * A component of its own because a hook can't be called conditionally: this way useServiceSummary
 * runs only once the sales are there.
 */
function Summary({ sales, period }: SummaryProps) {
  const { summary, error } = useServiceSummary(sales, period);
  return (
    <>
      {error && <Notice variant="danger">{error}</Notice>}
      {!summary && !error && <Loading label={loadingText} />}
      {summary && <ServiceSummaryPanels summary={summary} />}
    </>
  );
}
