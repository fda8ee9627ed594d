import { ShoppingCart } from "lucide-react";
import { useEffect, useState } from "react";
import { ConfirmDialog } from "#app/widgets/ConfirmDialog";
import { useAction } from "#app/widgets/useAction";
import { CounterScreen } from "#pos/counter/CounterScreen";
import { canOpenModule } from "../accessRules/viewRules";
import { useHeldNavigation } from "../lifecycle/useHeldNavigation";
import { useSession } from "../session";
import { sendThen } from "./sendThen";
import type { ViewContext } from "./viewContext";

/** The counter. A ticket in progress ends with it: whoever leaves then is asked first. */
export function PosView({ context }: { context: ViewContext }) {
  const { setHasActiveSale } = context;
  const { user, isReadOnly } = useSession();
  const canCreate = !isReadOnly && canOpenModule(user, "PRODUCTS");
  const [hasTicket, setHasTicket] = useState(false);
  const [isReceiptOpen, setIsReceiptOpen] = useState(false);
  const { held, stay } = useHeldNavigation(hasTicket);
  const leave = useAction(async () => held?.proceed());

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
        currentShift={context.currentShift}
        onRequestOpenShift={context.onRequestOpenShift}
        onCartChange={setHasTicket}
        onReceiptChange={setIsReceiptOpen}
        onBackToApps={context.onBackToApps}
        onOpenModule={context.onNavigate}
        onProductCreated={sendThen(context.reloadProducts)}
        onCreateProducts={canCreate ? () => context.onNavigate("PRODUCTS") : undefined}
      />
      {held && (
        <ConfirmDialog
          title="¿Salir sin cobrar?"
          icon={ShoppingCart}
          confirmLabel="Salir sin cobrar"
          isDanger
          action={leave}
          onClose={stay}
        >
          El ticket tiene productos. Si sales ahora, se vacía.
        </ConfirmDialog>
      )}
    </>
  );
}
