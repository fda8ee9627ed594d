import { SalonScreen } from "#salon/SalonScreen";
import type { ViewContext } from "./viewContext";

export const SalonView = ({ context }: { context: ViewContext }) => (
  <SalonScreen
    products={context.products}
    customers={context.customers}
    currentShift={context.currentShift}
    onRequestOpenShift={context.onRequestOpenShift}
    onProductsChanged={context.reloadProducts}
    onSaveTenant={context.onSaveTenant}
    onBackToApps={context.onBackToApps}
  />
);
