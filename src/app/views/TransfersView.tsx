import { StoreTransfersScreen } from "#stock/transfers/StoreTransfersScreen";
import type { ViewContext } from "./viewContext";

export const TransfersView = ({ context }: { context: ViewContext }) => (
  <StoreTransfersScreen products={context.products} onBackToApps={context.onBackToApps} />
);
