import { ReceptionPhoneScreen } from "#purchasing/reception/phone/ReceptionPhoneScreen";
import { ReceptionScreen } from "#purchasing/reception/ReceptionScreen";
import type { ViewContext } from "./viewContext";

export const ReceptionView = ({ context }: { context: ViewContext }) => (
  <ReceptionScreen
    products={context.products}
    rawMaterials={context.rawMaterials}
    onRefresh={context.reloadInventory}
    onBegunChange={context.setHasOpenReception}
    onBackToApps={context.onBackToApps}
  />
);

export const ReceptionPhoneView = ({ context }: { context: ViewContext }) => (
  <ReceptionPhoneScreen
    products={context.products}
    rawMaterials={context.rawMaterials}
    onRefresh={context.reloadInventory}
    onBegunChange={context.setHasOpenReception}
  />
);
