/*
 * Hosts the running count and the history of finished ones on two tabs. The running count is
 * loaded first; only then is the inner screen mounted, which builds the inventory that the
 * figures, the panel and the start dialog share. Starting a count leads to the first tab,
 * finishing one leads to the history with its record open.
 */
import { Plus } from "lucide-react";
import { use, useEffect, useState } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { workplaceDisplayName } from "#app/widgets/displayNameRules";
import { useFormFactor } from "#app/widgets/formFactor";
import { Loading } from "#app/widgets/Loading";
import { PageContainer } from "#app/widgets/PageContainer";
import { PageHeader } from "#app/widgets/PageHeader";
import { ShellHeaderContext } from "#app/widgets/ShellHeaderContext";
import { TabBar } from "#app/widgets/TabBar";
import { showToast } from "#app/widgets/toasts";
import type { Product } from "#core/db/records/product";
import { ActiveCountPanel } from "./ActiveCountPanel";
import { CountKpis } from "./CountKpis";
import { CountActaDialog } from "./history/CountActaDialog";
import { CountHistoryPanel } from "./history/CountHistoryPanel";
import type { RunningCount } from "./runningCount";
import { StartCountDialog } from "./StartCountDialog";
import { usePhysicalInventory } from "./usePhysicalInventory";
import { useRunningCount } from "./useRunningCount";

interface PhysicalInventoryScreenProps {
  products: readonly Product[];
  /** Tells whether something was counted that isn't finished yet. */
  onCountingChange: (isCounting: boolean) => void;
  onBackToApps: () => void;
}

/** What stands on the shelves, next to what the books say. */
export function PhysicalInventoryScreen(props: PhysicalInventoryScreenProps) {
  const count = useRunningCount();
  // The split matters: the inner screen passes the count to its hooks and picks its first tab from
  // it, so it must not mount before there is one.
  return count ? <CountScreen {...props} count={count} /> : <Loading />;
}

type CountTab = "ACTIVE_COUNT" | "HISTORY";

function CountScreen(props: PhysicalInventoryScreenProps & { count: RunningCount }) {
  const { products, count, onCountingChange, onBackToApps } = props;
  const { store, user, isReadOnly } = useSession();
  const shell = use(ShellHeaderContext); // names the module and leads back already
  // Set from two sides, by a count that has just been finished and by a choice in the history. The
  // dialog stands outside the tabs, so changing tabs doesn't close it.
  const [actaId, setActaId] = useState<string | null>(null);
  const [isStarting, setIsStarting] = useState(false);
  // Runs once the count is finished, not during this render, so it may use setActiveTab although
  // that is declared further down.
  const inventory = usePhysicalInventory(products, count, (session) => {
    setActaId(session.id);
    setActiveTab("HISTORY");
    showToast(
      `Inventario ${session.sessionNumber} aplicado y finalizado con éxito.`,
      "SUCCESS",
      4000,
    );
  });
  const isPhone = useFormFactor().formFactor === "PHONE";
  const isCounting = inventory.countedCount > 0;
  // The initial value is read on the first render only: work in progress opens the count,
  // otherwise the history shows. Later changes of isCounting don't move the user to another tab.
  const [activeTab, setActiveTab] = useState<CountTab>(isCounting ? "ACTIVE_COUNT" : "HISTORY");

  // Reports on mounting and whenever the answer flips, not for each product: going from 1 to 2
  // counted leaves isCounting true. The caller should pass a stable function, as a new one on each
  // render would run this again each time.
  useEffect(() => onCountingChange(isCounting), [isCounting, onCountingChange]);

  return (
    <PageContainer>
      <PageHeader
        title={shell?.title ?? "Inventario físico semanal"}
        subtitle={`Local: ${workplaceDisplayName(store, "")} · Auditor: ${user.name}`}
        onBack={onBackToApps}
        isReadOnly={isReadOnly}
        actions={
          <ActionButton
            label="Nueva auditoría"
            icon={Plus}
            variant={activeTab === "HISTORY" ? "primary" : "secondary"}
            onClick={() => setIsStarting(true)}
          />
        }
      />
      <TabBar
        tabs={[
          { id: "ACTIVE_COUNT", label: "Conteo en curso" },
          { id: "HISTORY", label: "Historial de actas" },
        ]}
        activeTab={activeTab}
        onTabChange={setActiveTab}
      />
      {activeTab === "ACTIVE_COUNT" ? (
        <>
          {!isPhone && <CountKpis items={inventory.items} />}
          <ActiveCountPanel inventory={inventory} />
        </>
      ) : (
        <CountHistoryPanel onOpen={setActaId} />
      )}
      {isStarting && (
        <StartCountDialog
          inventory={inventory}
          onStarted={() => {
            // Closing the dialog is up to this handler, which also brings the new count into view,
            // as the dialog can be opened from either tab.
            setIsStarting(false);
            setActiveTab("ACTIVE_COUNT");
          }}
          onClose={() => setIsStarting(false)}
        />
      )}
      {actaId && <CountActaDialog countId={actaId} onClose={() => setActaId(null)} />}
    </PageContainer>
  );
}
