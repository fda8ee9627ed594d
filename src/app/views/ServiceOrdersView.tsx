import { hasServiceOrdersModule, isModuleActive } from "#admin/modules/storeModuleRules";
import { ServiceOrdersScreen } from "#serviceOrders/ServiceOrdersScreen";
import { useSession } from "../session";
import type { ViewContext } from "./viewContext";

export function ServiceOrdersView({ context }: { context: ViewContext }) {
  const { store } = useSession();
  const modules = store?.activeModules;
  if (!hasServiceOrdersModule(store?.businessType, modules)) return null;
  return (
    <ServiceOrdersScreen
      products={context.products}
      customers={context.customers}
      sales={context.hasAllSales ? context.sales : null}
      cash={{
        currentShift: context.currentShift,
        mayActAsTill: context.mayActAsTill,
        canUseCredit: context.canOpen("FIADOS") && (!modules || isModuleActive(modules, "FIADOS")),
        onRequestOpenShift: context.onRequestOpenShift,
        onOpenCredit: () => context.onNavigate("FIADOS"),
      }}
      onStoreChanged={context.reloadTenants}
      onBack={context.onBackToApps}
    />
  );
}
