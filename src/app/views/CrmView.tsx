import { CrmScreen } from "#customers/directory/CrmScreen";
import type { ViewContext } from "./viewContext";

export const CrmView = ({ context }: { context: ViewContext }) => (
  <CrmScreen
    customers={context.customers}
    sales={context.sales}
    onBackToApps={context.onBackToApps}
  />
);
