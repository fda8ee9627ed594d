/*
 * Offers to cancel an order, asks for a reason and passes it to the service together with the
 * acting person. Anyone without a manager role also needs a supervisor in the same dialog. Its
 * text warns about money that cancelling doesn't bring back: deposits, and drawer cash spent on
 * parts.
 */
import { Ban } from "lucide-react";
import { useState } from "react";
import { isManagerRole } from "#admin/staff/roleRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { formatMoney } from "#core/db/money/cents";
import type { ServiceOrderDetailData } from "../detail/useServiceOrderDetail";
import { canCancelOrder, isLineActive } from "../lines/serviceLineRules";
import { isPaidFromDrawer } from "../outsideParts/partPurchaseRules";
import { ReasonDialog } from "../ReasonDialog";
import { useServiceActor } from "../useServiceActor";

/** Ends an order that nobody has paid anything of. */
export function CancelOrderAction({ detail }: { detail: ServiceOrderDetailData }) {
  const { order, lines, unappliedCents } = detail;
  const { user } = useSession();
  const { scope, actor } = useServiceActor();
  const [isAsking, setIsAsking] = useState(false);
  // Stands after the hooks, because React needs them to run in the same order on each render, also
  // when the button is hidden.
  if (!canCancelOrder(order, lines)) return null;

  // Lines that are no longer active don't count, so the warning goes away once the part's line is
  // voided.
  const hasDrawerPart = lines.some((line) => isLineActive(line) && isPaidFromDrawer(line));
  return (
    <>
      <ActionButton
        label="Anular orden"
        icon={Ban}
        variant="secondary"
        onClick={() => setIsAsking(true)}
      />
      {isAsking && (
        <ReasonDialog
          title="Anular orden"
          icon={Ban}
          confirmLabel="Anular orden"
          isReasonRequired
          needsSupervisor={!isManagerRole(user.role)}
          onClose={() => setIsAsking(false)}
          onConfirm={async (given) => {
            // The dialog closes only after the cancellation went through; if it rejects, the next
            // line is skipped and the dialog stays open.
            await serviceRegistry.serviceOrders.cancel(scope, order.id, { ...actor(), ...given });
            setIsAsking(false);
          }}
        >
          La orden {order.number} se anula con todas sus líneas y se borra el desbloqueo. No se
          puede deshacer.
          {unappliedCents > 0 &&
            ` Dejó ${formatMoney(unappliedCents)} a cuenta: anular no devuelve ese dinero, queda a favor del cliente en Fiados. Si se lo devuelves, regístralo en el historial de Fiados con Devolver dinero.`}
          {hasDrawerPart &&
            " Lo que salió de la caja por sus repuestos no vuelve. Si te devolvieron ese dinero, anula primero la línea del repuesto."}
        </ReasonDialog>
      )}
    </>
  );
}
