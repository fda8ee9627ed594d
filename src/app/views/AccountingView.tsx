import { AccountingSireScreen } from "#accounting/AccountingSireScreen";
import { useSession } from "../session";
import { ModuleLoadingSkeleton } from "./ModuleLoadingSkeleton";
import type { ViewContext } from "./viewContext";

export function AccountingView({ context }: { context: ViewContext }) {
  const { store, isReadOnly } = useSession();
  if (!store) return <ModuleLoadingSkeleton />;
  return (
    <AccountingSireScreen
      tenant={store}
      isReadOnly={isReadOnly}
      onBackToApps={context.onBackToApps}
    />
  );
}
