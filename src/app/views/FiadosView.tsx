import { FiadosScreen } from "#customers/receivables/FiadosScreen";
import type { ViewContext } from "./viewContext";

export const FiadosView = ({ context }: { context: ViewContext }) => (
  <FiadosScreen
    products={context.products}
    customers={context.customers}
    sales={context.sales}
    customerPayments={context.customerPayments}
    currentShift={context.currentShift}
    onRecordPayment={context.onRecordPayment}
    onRequestOpenShift={context.onRequestOpenShift}
    onPrintSale={context.onReprintSale}
    onBackToApps={context.onBackToApps}
  />
);
