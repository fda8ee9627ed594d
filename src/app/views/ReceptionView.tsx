import { ReceptionScreen } from "#purchasing/reception/ReceptionScreen";
import { sendThen } from "./sendThen";
import type { ViewContext } from "./viewContext";

export const ReceptionView = ({ context }: { context: ViewContext }) => (
  <ReceptionScreen
    products={context.products}
    rawMaterials={context.rawMaterials}
    onRefresh={sendThen(context.reloadInventory)}
    onBackToApps={context.onBackToApps}
  />
);
