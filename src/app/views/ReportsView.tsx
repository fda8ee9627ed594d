import { ReportsScreen } from "#reports/ReportsScreen";
import type { ViewContext } from "./viewContext";

export const ReportsView = ({ context }: { context: ViewContext }) => (
  <ReportsScreen
    sales={context.sales}
    products={context.products}
    adjustments={context.adjustments}
    onBackToApps={context.onBackToApps}
  />
);
