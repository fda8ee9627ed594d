import { PurchaseOrdersScreen } from "#purchasing/orders/PurchaseOrdersScreen";
import type { ViewContext } from "./viewContext";

export const PurchaseOrdersView = ({ context }: { context: ViewContext }) => (
  <PurchaseOrdersScreen onBackToApps={context.onBackToApps} />
);
