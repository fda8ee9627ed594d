import { WasteScreen } from "#stock/waste/WasteScreen";
import type { ViewContext } from "./viewContext";

export const WasteView = ({ context }: { context: ViewContext }) => (
  <WasteScreen
    products={context.products}
    rawMaterials={context.rawMaterials}
    adjustments={context.adjustments}
    onRefresh={context.reloadInventory}
    onBackToApps={context.onBackToApps}
  />
);
