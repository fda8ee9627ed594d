import { StoreManagementScreen } from "#admin/stores/StoreManagementScreen";
import { useSession } from "../session";
import type { ViewContext } from "./viewContext";

export function ManageStoresView({ context }: { context: ViewContext }) {
  const { store } = useSession();
  return (
    store && (
      <StoreManagementScreen
        onSwitchTenant={context.onSelectTenant}
        onOpenAddStore={context.onRequestAddStore}
        onBackToApps={context.onBackToApps}
      />
    )
  );
}
