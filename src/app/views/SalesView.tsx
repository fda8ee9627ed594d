import { SalesManagementScreen } from "#pos/sales/list/SalesManagementScreen";
import type { ViewContext } from "./viewContext";

export function SalesView({ context }: { context: ViewContext }) {
  return (
    <SalesManagementScreen
      sales={context.sales}
      terminalName={context.currentTerminal.deviceName}
      onBackToPos={context.onBackToApps}
      backButtonLabel="Atras"
      onReprintSale={context.onReprintSale}
      onRequestCancelSale={context.onRequestCancelSale}
    />
  );
}
