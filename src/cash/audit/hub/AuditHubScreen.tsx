import { RefreshCw } from "lucide-react";
import { use } from "react";
import { lookForNews } from "#app/sync/lookForNews";
import { ActionButton } from "#app/widgets/ActionButton";
import { FailedState } from "#app/widgets/FailedState";
import { Loading } from "#app/widgets/Loading";
import { Notice } from "#app/widgets/Notice";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import { useAction } from "#app/widgets/useAction";
import { usePageBack } from "#app/widgets/usePageBack";
import { CashClosingExportButton, CashMovementsExportButton } from "../CashAuditExportButtons";
import { AuditFilterBar } from "./AuditFilterBar";
import { AuditOverview } from "./AuditOverview";
import { SectionExportButton } from "./SectionExportButton";
import { CountSection } from "./sections/CountSection";
import { PurchaseSection } from "./sections/PurchaseSection";
import { ShiftSection } from "./sections/ShiftSection";
import { TerminalSection } from "./sections/TerminalSection";
import { TransferSection } from "./sections/TransferSection";
import { WasteSection } from "./sections/WasteSection";
import { type AuditHubData, useAuditHubData } from "./useAuditHubData";

/** What happened in every store of the business, for whoever answers for it. */
export function AuditHubScreen({ onClose }: { onClose: () => void }) {
  const hub = useAuditHubData();
  const shell = use(ShellHeaderContext); // names the module and leads back already
  const { activeSection, loadAuditData } = hub;
  usePageBack(() => hub.setActiveSection("OVERVIEW"), hub.isOpenedFromOverview);
  const refreshing = useAction(async () => {
    await lookForNews(10_000); // a till may have closed a moment ago
    await loadAuditData();
  });
  const isLoading = hub.isLoading || refreshing.isRunning;
  return (
    <PageContainer>
      <PageHeader
        title={shell?.title ?? "Auditoría integral"}
        onBack={onClose}
        actions={
          <>
            <ExportButtons hub={hub} />
            <ActionButton
              label={isLoading ? "Actualizando..." : "Actualizar"}
              icon={RefreshCw}
              variant="secondary"
              isBusy={isLoading}
              onClick={refreshing.run}
            />
          </>
        }
      />
      {hub.hasData && (hub.error || hub.isIncomplete) && (
        <Notice variant="danger">
          {hub.error ?? "Una parte de los registros no se pudo leer. Pulsa «Actualizar»."}
        </Notice>
      )}
      {activeSection !== "OVERVIEW" && <AuditFilterBar hub={hub} section={activeSection} />}
      {hub.hasData ? <ActiveSection hub={hub} /> : <FirstLoad hub={hub} />}
    </PageContainer>
  );
}

function ExportButtons({ hub }: { hub: AuditHubData }) {
  const { activeSection } = hub;
  if (activeSection === "OVERVIEW") return null;
  if (activeSection !== "CASH_SHIFTS") {
    return <SectionExportButton section={activeSection} hub={hub} />;
  }
  return (
    <>
      <CashClosingExportButton />
      <CashMovementsExportButton />
    </>
  );
}

const FirstLoad = ({ hub: { error, loadAuditData } }: { hub: AuditHubData }) =>
  error ? (
    <FailedState
      title="No se pudo abrir la auditoría"
      description={error}
      onAction={() => void loadAuditData()}
    />
  ) : (
    <Loading />
  );

const views = {
  OVERVIEW: AuditOverview,
  CASH_SHIFTS: ShiftSection,
  PHYSICAL_INVENTORY: CountSection,
  TRANSFERS: TransferSection,
  PURCHASES: PurchaseSection,
  WASTE: WasteSection,
  TERMINALS: TerminalSection,
};

function ActiveSection({ hub }: { hub: AuditHubData }) {
  const Section = views[hub.activeSection];
  return <Section hub={hub} />;
}
