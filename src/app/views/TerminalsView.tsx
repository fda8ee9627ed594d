import { CajasScreen } from "#access/terminals/cajas/CajasScreen";
import { TerminalManagementTab } from "#access/terminals/owner/TerminalManagementTab";
import { useSession } from "../session";
import { PageContainer } from "../widgets/PageContainer";
import { PageHeader } from "../widgets/PageHeader";
import type { ViewContext } from "./viewContext";

export function TerminalsView({ context }: { context: ViewContext }) {
  const { user, storeId } = useSession();
  const { terminals, currentTerminal, activation, onNavigate, onBackToApps } = context;

  if (user.role === "SUPERADMIN") {
    return (
      <PageContainer>
        <PageHeader title="Terminales & Cajas" onBack={onBackToApps} />
        <TerminalManagementTab
          terminals={terminals}
          thisDevice={currentTerminal}
          startsAt={storeId}
        />
      </PageContainer>
    );
  }
  return (
    <CajasScreen
      terminals={terminals}
      thisDevice={currentTerminal}
      onActivateThisDevice={context.onRequestActivateCaja}
      onActivateWaiterDevice={async () => {
        const problem = await activation.activateAsWaiterDevice();
        if (!problem) onBackToApps(); // a waiter's device opens no other module
        return problem;
      }}
      onOpenAuditHub={context.canOpen("AUDIT_HUB") ? () => onNavigate("AUDIT_HUB") : undefined}
      onBack={onBackToApps}
    />
  );
}
