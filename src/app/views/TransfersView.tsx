import { StoreTransfersScreen } from "#stock/transfers/StoreTransfersScreen";
import { sendThen } from "./sendThen";
import type { ViewContext } from "./viewContext";

export const TransfersView = ({ context }: { context: ViewContext }) => (
  <StoreTransfersScreen
    products={context.products}
    onRefresh={sendThen(context.reloadProducts)}
    onBackToApps={context.onBackToApps}
  />
);
