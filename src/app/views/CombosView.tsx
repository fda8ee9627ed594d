import { CombosScreen } from "#combos/CombosScreen";
import type { ViewContext } from "./viewContext";

export const CombosView = ({ context }: { context: ViewContext }) => (
  <CombosScreen
    products={context.products}
    onRefreshProducts={context.reloadProducts}
    onRefreshStore={context.reloadTenants}
    onBack={context.onBackToApps}
  />
);
