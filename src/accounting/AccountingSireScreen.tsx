import { use, useState } from "react";
import { useSession } from "#app/session";
import { FailedState } from "#app/widgets/FailedState";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { SectionCard } from "#app/widgets/SectionCard";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import { type Tab, TabBar } from "#app/widgets/TabBar";
import type { Tenant } from "#core/db/records/tenant";
import { AccountantBundlePanel } from "./AccountantBundlePanel";
import styles from "./AccountingSireScreen.module.css";
import { type AccountingPeriod, declaringStoreName } from "./accountingPeriodRules";
import { PeriodFilterBar } from "./PeriodFilterBar";
import { PurchasesRegisterTable } from "./PurchasesRegisterTable";
import type { PeriodViewProps } from "./periodViewProps";
import { type PeriodWarning, periodWarnings, storesDeclaredTogether } from "./periodWarningRules";
import { SalesRegisterTable } from "./SalesRegisterTable";
import { TaxKpiCards } from "./TaxKpiCards";
import { TaxSettlementView } from "./TaxSettlementView";
import { useAccountingDownloads } from "./useAccountingDownloads";
import { useAccountingPeriod } from "./useAccountingPeriod";

interface AccountingSireScreenProps {
  tenant: Tenant;
  isReadOnly: boolean;
  onBackToApps: () => void;
}

/** What a store owes for a month, and what its accountant needs to declare it. */
export function AccountingSireScreen({ tenant, ...props }: AccountingSireScreenProps) {
  const [activeTab, setActiveTab] = useState<TabId>("SUMMARY");
  const chosen = useAccountingPeriod(tenant);
  const { period, error } = chosen;
  const downloads = useAccountingDownloads(period);
  const shell = use(ShellHeaderContext); // names the module already
  const { stores } = useSession();
  const storeName = declaringStoreName(tenant, storesDeclaredTogether(tenant, stores));
  return (
    <PageContainer>
      <PageHeader
        title={shell?.title ?? "Contabilidad y SIRE"}
        subtitle={`${storeName ? `${storeName} · ` : ""}RUC ${tenant.taxId ?? ""} · ${tenant.businessName}`}
        badge="R.S. 112-2021"
        onBack={props.onBackToApps}
        isReadOnly={props.isReadOnly}
      />
      {period && <TaxKpiCards summary={period.summary} />}
      {chosen.isLoading && <div className={styles.figuresToCome} />}
      <div className={styles.choices}>
        <TabBar tabs={tabsOf(period)} activeTab={activeTab} onTabChange={setActiveTab} />
        <PeriodFilterBar chosen={chosen} />
      </div>
      {chosen.isLoading && (
        <SectionCard>
          <Loading label="Calculando metricas contables y registros SIRE..." />
        </SectionCard>
      )}
      {error && (
        <FailedState
          title="No se pudo armar el registro del periodo"
          description={error}
          onAction={chosen.reload}
        />
      )}
      {period && <PeriodNotice period={period} />}
      {period && <TabContent tab={activeTab} period={period} downloads={downloads} />}
    </PageContainer>
  );
}

const tabs = {
  SUMMARY: { label: "Resumen F621", View: TaxSettlementView },
  SALES: { label: "Ventas (RVIE)", View: SalesRegisterTable },
  PURCHASES: { label: "Compras (RCE)", View: PurchasesRegisterTable },
  BUNDLE: { label: "Paquete para el contador", View: AccountantBundlePanel },
} as const;

type TabId = keyof typeof tabs;

const tabsOf = (period: AccountingPeriod | null): Tab<TabId>[] => [
  { id: "SUMMARY", label: tabs.SUMMARY.label },
  { id: "SALES", label: tabs.SALES.label, count: period?.sales.length },
  { id: "PURCHASES", label: tabs.PURCHASES.label, count: period?.purchases.length },
  { id: "BUNDLE", label: tabs.BUNDLE.label },
];

function TabContent({ tab, ...view }: PeriodViewProps & { tab: TabId }) {
  const { View } = tabs[tab];
  return <View {...view} />;
}

function PeriodNotice({ period }: { period: AccountingPeriod }) {
  const warnings = periodWarnings(period);
  if (warnings.length === 0) return null;
  return (
    <Notice variant="warning">
      <div className={styles.warnings}>
        {warnings.map(({ text, details }) => (
          <div key={text}>
            <p>{text}</p>
            <WarningDetails details={details} />
          </div>
        ))}
      </div>
    </Notice>
  );
}

/** Many of them would push the month's figures off the screen, and there can be thousands. */
function WarningDetails({ details }: Pick<PeriodWarning, "details">) {
  const [isOpen, setIsOpen] = useState(false);
  const list = (
    <ul className={styles.details}>
      {details.map((detail) => (
        <li key={detail}>{detail}</li>
      ))}
    </ul>
  );
  if (details.length <= 5) return list;
  return (
    <details onToggle={(event) => setIsOpen(event.currentTarget.open)}>
      <summary className={styles.summary}>Ver el detalle</summary>
      {isOpen && list}
    </details>
  );
}
