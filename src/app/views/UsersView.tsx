import { UsersManagementScreen } from "#admin/staff/UsersManagementScreen";
import { syncManager } from "#core/sync/syncManager";
import type { ViewContext } from "./viewContext";

export function UsersView({ context }: { context: ViewContext }) {
  const { currentUser, currentTenant, tenants, onBackToApps, onUserUpdated } = context;
  if (!currentTenant) return null;
  return (
    <UsersManagementScreen
      currentUser={currentUser}
      store={currentTenant}
      tenants={tenants}
      onBackToApps={onBackToApps}
      onUsersUpdated={() => {
        // Whoever was hired may stand at another till already, and whoever was dismissed too.
        syncManager.requestCloudSync(currentTenant.id);
        void onUserUpdated();
      }}
    />
  );
}
