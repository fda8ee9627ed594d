import { UsersManagementScreen } from "#admin/staff/UsersManagementScreen";
import { syncManager } from "#core/sync/syncManager";
import { useSession } from "../session";
import type { ViewContext } from "./viewContext";

export function UsersView({ context }: { context: ViewContext }) {
  const { storeId } = useSession();
  return (
    <UsersManagementScreen
      onBackToApps={context.onBackToApps}
      onOpenTerminals={
        context.canOpen("TERMINALS") ? () => context.onNavigate("TERMINALS") : undefined
      }
      onUsersUpdated={() => {
        // Whoever was hired may stand at another till already, and whoever was dismissed too.
        syncManager.requestCloudSync(storeId);
        void context.onUserUpdated();
      }}
    />
  );
}
