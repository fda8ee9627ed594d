import { ProductionScreen } from "#production/ProductionScreen";
import { sendThen } from "./sendThen";
import type { ViewContext } from "./viewContext";

export const ProductionView = ({ context }: { context: ViewContext }) => (
  <ProductionScreen
    products={context.products}
    rawMaterials={context.rawMaterials}
    onStored={sendThen(context.reloadInventory)}
    onBackToApps={context.onBackToApps}
  />
);
