import { InvoicesScreen } from "#purchasing/invoices/InvoicesScreen";
import { canOpenModule } from "../accessRules/viewRules";
import { useSession } from "../session";
import type { ViewContext } from "./viewContext";

export function InvoicesView({ context }: { context: ViewContext }) {
  const { user } = useSession();
  return (
    <InvoicesScreen
      products={context.products}
      rawMaterials={context.rawMaterials}
      onBackToApps={context.onBackToApps}
      onNavigateToReception={
        canOpenModule(user, "RECEPTION") ? () => context.onNavigate("RECEPTION") : undefined
      }
    />
  );
}
