import { CombosScreen } from "#combos/CombosScreen";
import { sendThen } from "./sendThen";
import type { ViewContext } from "./viewContext";

export const CombosView = ({ context }: { context: ViewContext }) => (
  <CombosScreen
    products={context.products}
    onRefreshProducts={sendThen(context.reloadProducts)}
    onRefreshStore={sendThen(context.reloadTenants)}
    onBack={context.onBackToApps}
  />
);
