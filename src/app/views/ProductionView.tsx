import { ProductionScreen } from "#production/ProductionScreen";
import type { ViewContext } from "./viewContext";

export const ProductionView = ({ context }: { context: ViewContext }) => (
  <ProductionScreen
    products={context.products}
    rawMaterials={context.rawMaterials}
    onStored={context.reloadInventory}
    onBackToApps={context.onBackToApps}
  />
);
