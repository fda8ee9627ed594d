import { CounterScreen } from "#pos/counter/CounterScreen";
import type { ViewContext } from "./viewContext";

export function PosView({ context }: { context: ViewContext }) {
  return (
    <CounterScreen
      products={context.products}
      customers={context.customers}
      currentShift={context.currentShift}
      currentUser={context.currentUser}
      tenant={context.currentTenant}
      storeId={context.currentTenantId}
      isReadOnly={context.isSupportReadOnly}
      onRequestOpenShift={context.onRequestOpenShift}
      onCartChange={context.setHasActiveSale}
      onBackToApps={context.onBackToApps}
      onOpenModule={context.onNavigate}
    />
  );
}
