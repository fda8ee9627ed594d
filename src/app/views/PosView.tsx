import { ShoppingCart } from "lucide-react";
import { useEffect, useState } from "react";
import { CounterScreen } from "#pos/counter/CounterScreen";
import { canOpenModule } from "../accessRules/viewRules";
import { LeaveQuestion } from "../lifecycle/LeaveQuestion";
import { useSession } from "../session";
import type { ViewContext } from "./viewContext";

/** The counter. A ticket in progress ends with it: whoever leaves then is asked first. */
export function PosView({ context }: { context: ViewContext }) {
  const { setHasActiveSale } = context;
  const { user, isReadOnly } = useSession();
  const canCreate = !isReadOnly && canOpenModule(user, "PRODUCTS");
  const [hasTicket, setHasTicket] = useState(false);
  const [isReceiptOpen, setIsReceiptOpen] = useState(false);

  // The customer still waits for the receipt: nothing may take the page away before it is closed.
  const isSelling = hasTicket || isReceiptOpen;
  useEffect(() => {
    setHasActiveSale(isSelling);
    return () => setHasActiveSale(false);
  }, [isSelling, setHasActiveSale]);

  return (
    <>
      <CounterScreen
        products={context.products}
        customers={context.customers}
        sales={context.sales}
        currentShift={context.currentShift}
        onRequestOpenShift={context.onRequestOpenShift}
        onCartChange={setHasTicket}
        onReceiptChange={setIsReceiptOpen}
        onBackToApps={context.onBackToApps}
        onOpenModule={context.onNavigate}
        canOpen={context.canOpen}
        onShowReceipt={context.onReprintSale}
        onProductCreated={context.reloadProducts}
        onCreateProducts={canCreate ? () => context.onNavigate("PRODUCTS") : undefined}
      />
      <LeaveQuestion isHolding={hasTicket} label="Salir sin cobrar" icon={ShoppingCart}>
        El ticket tiene productos. Si sales ahora, se vacía.
      </LeaveQuestion>
    </>
  );
}
