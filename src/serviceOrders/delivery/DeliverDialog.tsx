/*
 * Shows what must be compared, returned and explained before a device is handed over, then marks
 * the order as delivered. Delivery needs a ready status and nothing pending. If the bill was
 * voided although work had started, someone without a manager role must also get a manager's
 * authorization, which is obtained before the service is called.
 */
import { PackageCheck } from "lucide-react";
import { ManagerFields } from "#access/approvals/managerGate/ManagerFields";
import { useManagerGate } from "#access/approvals/managerGate/useManagerGate";
import { isManagerRole } from "#admin/staff/roleRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FormDialog } from "#app/widgets/FormDialog";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import { displayDate } from "#core/calendar";
import { formatMoney } from "#core/db/money/cents";
import type { ServiceOrderDetailData } from "../detail/useServiceOrderDetail";
import { hasWorkStarted, isVoidedBill, serviceOrderTotals } from "../lines/serviceLineRules";
import { accessoriesText } from "../orders/accessoryRules";
import { givenWarrantyDays, noWarrantyText, warrantyEndDate } from "../orders/serviceDateRules";
import { describeServiceDevice } from "../orders/serviceOrderRules";
import { isReadyServiceStatus } from "../orders/serviceStatusRules";
import { useServiceActor } from "../useServiceActor";

interface DeliverDialogProps {
  detail: ServiceOrderDetailData;
  /**
   * Called once the delivery is stored. The dialog doesn't call onClose then, so the parent has to
   * close it here.
   */
  onDelivered: () => void;
  onClose: () => void;
}

/** The last look before a device goes back to its owner. */
export function DeliverDialog({ detail, onDelivered, onClose }: DeliverDialogProps) {
  const { order, lines, events, unappliedCents } = detail;
  const { scope, actor } = useServiceActor();
  const { user } = useSession();
  const now = useMinuteClock();
  const { pending } = serviceOrderTotals(lines);
  // Both must hold. A ready order with S/ 20 pending still opens the dialog, but shows the missing
  // amount and can't be submitted.
  const canDeliver = isReadyServiceStatus(order.status) && pending === 0;
  // A preview counted from the current clock, as the order isn't delivered yet. Without an end
  // date the text falls back to the one for no warranty.
  const warrantyUntil = warrantyEndDate(now.toISOString(), givenWarrantyDays(order));
  const accessories = accessoriesText(order);

  // A cashier could void the lines of a repair that was made all the same.
  const needsManager =
    canDeliver && isVoidedBill(lines) && hasWorkStarted(order, events) && !isManagerRole(user.role);
  // Called on each render with the flag, since a hook can't sit behind a condition. The flag is
  // false while money is pending, so the manager fields and the notice about missing money don't
  // appear together.
  const gate = useManagerGate(needsManager);

  const deliver = useAction(async () => {
    // If the authorization throws, the delivery below isn't attempted. When no manager is needed,
    // authorizedBy is passed as undefined.
    const authorizedBy = needsManager ? await gate.authorize() : undefined;
    const delivering = { ...actor(), authorizedBy };
    await serviceRegistry.serviceOrders.deliver(scope, order.id, delivering);
    onDelivered();
  });

  return (
    <FormDialog
      title="Entregar equipo"
      icon={PackageCheck}
      submitLabel="Entregar"
      cancelLabel="Volver"
      canSubmit={canDeliver}
      action={deliver}
      onClose={onClose}
    >
      {!canDeliver && (
        <Notice variant="warning">
          Falta cobrar {formatMoney(pending)}. Cóbralo con Cobrar o anula las líneas que no van, y
          luego entrega.
        </Notice>
      )}
      <p>
        Se entrega el {describeServiceDevice(order.device)} a {order.customerName}. Después puedes
        imprimir la constancia para que la firme.
      </p>
      <p>
        Compara con su papel:{" "}
        {[order.number, order.customerPhone, order.device.imei].filter(Boolean).join(" · ")}. No se
        puede deshacer.
      </p>
      <p>
        {warrantyUntil
          ? `Garantía de ${order.warrantyDays} días, hasta el ${displayDate(warrantyUntil)}.`
          : `${noWarrantyText(detail.originNumber)}.`}
      </p>
      {accessories && <p>Devuelve también: {accessories}.</p>}
      {order.unlock && <p>Se borra la clave o el patrón del equipo.</p>}
      {unappliedCents > 0 && (
        <Notice variant="info">
          Dejó {formatMoney(unappliedCents)} a cuenta que no se descontó: queda a favor del cliente
          en Fiados.
        </Notice>
      )}
      {needsManager && (
        <>
          <Notice variant="warning">
            Se anuló lo que había que cobrar: sale sin pagar. Un encargado debe autorizarlo.
          </Notice>
          <ManagerFields gate={gate} label="Encargado que autoriza" />
        </>
      )}
    </FormDialog>
  );
}
