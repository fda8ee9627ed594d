import { UsersManagementScreen } from "#admin/staff/UsersManagementScreen";
import type { ViewContext } from "./viewContext";

export function UsersView({ context }: { context: ViewContext }) {
  return (
    <UsersManagementScreen
      onBackToApps={context.onBackToApps}
      onOpenTerminals={
        context.canOpen("TERMINALS") ? () => context.onNavigate("TERMINALS") : undefined
      }
      onUsersUpdated={() => void context.onUserUpdated()}
    />
  );
}
