import { SalesAnalyticsScreen } from "#reports/analytics/SalesAnalyticsScreen";
import type { ViewContext } from "./viewContext";

export const SalesAnalyticsView = ({ context }: { context: ViewContext }) => (
  <SalesAnalyticsScreen
    sales={context.sales}
    onBackToApps={context.onBackToApps}
    onReprintSale={context.onReprintSale}
  />
);
