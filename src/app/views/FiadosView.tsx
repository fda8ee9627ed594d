import { HandCoins } from "lucide-react";
import { useState } from "react";
import { FiadosScreen } from "#customers/receivables/FiadosScreen";
import { LeaveQuestion } from "../lifecycle/LeaveQuestion";
import type { ViewContext } from "./viewContext";

export function FiadosView({ context }: { context: ViewContext }) {
  const [hasBasket, setHasBasket] = useState(false);
  return (
    <>
      <FiadosScreen
        products={context.products}
        customers={context.customers}
        sales={context.sales}
        customerPayments={context.customerPayments}
        currentShift={context.currentShift}
        mayActAsTill={context.mayActAsTill}
        onRecordPayment={context.onRecordPayment}
        onRequestOpenShift={context.onRequestOpenShift}
        onPrintSale={context.onReprintSale}
        onBasketChange={setHasBasket}
        onBackToApps={context.onBackToApps}
      />
      <LeaveQuestion isHolding={hasBasket} label="Salir sin registrar" icon={HandCoins}>
        El fiado tiene productos. Si sales ahora, se vacía.
      </LeaveQuestion>
    </>
  );
}
