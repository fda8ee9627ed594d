/*
 * Shows the buttons that fit the state of an order: deliver, take back under warranty, or mark as
 * abandoned. The status, the clock and the store's settings decide which appear, and more than one
 * can show at once. Each button only opens its dialog; delivery and re-entry are carried out by
 * their own dialogs, while abandoning is done from here.
 */
import { Archive, PackageCheck, ShieldCheck } from "lucide-react";
import { useState } from "react";
import { isManagerRole } from "#admin/staff/roleRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import type { ServiceOrderId } from "#core/db/records/serviceOrder";
import type { ServiceOrderDetailData } from "../detail/useServiceOrderDetail";
import { serviceOrderTotals } from "../lines/serviceLineRules";
import { daysReady, isAbandonDue, isWarrantyActive } from "../orders/serviceDateRules";
import type { ServiceSettings } from "../orders/serviceSettingsRules";
import { isReadyServiceStatus } from "../orders/serviceStatusRules";
import { ReasonDialog } from "../ReasonDialog";
import { useServiceActor } from "../useServiceActor";
import { DeliverDialog } from "./DeliverDialog";
import { WarrantyReentryDialog } from "./WarrantyReentryDialog";

interface ServiceStatusActionsProps {
  detail: ServiceOrderDetailData;
  settings: ServiceSettings;
  onDelivered: () => void;
  /**
   * Gets the id of the re-entry order as soon as it is stored. Nothing here closes the warranty
   * dialog on that path.
   */
  onOpenOrder: (orderId: ServiceOrderId) => void;
}

/** How a device leaves the workshop, or comes back within its warranty. */
export function ServiceStatusActions(props: ServiceStatusActionsProps) {
  const { detail, settings, onDelivered, onOpenOrder } = props;
  const { order, lines } = detail;
  const { user } = useSession();
  const { scope, actor } = useServiceActor();
  // One reading of the clock serves the warranty check, the abandon check and the count of days,
  // so they agree within a render.
  const now = useMinuteClock().toISOString();
  // A single value keeps at most one dialog open. The dialogs depend on it alone and not on the
  // button's condition, so an open one stays if its button disappears and has to be closed through
  // close.
  const [dialog, setDialog] = useState<"DELIVER" | "WARRANTY" | "ABANDON" | null>(null);
  const close = () => setDialog(null);
  // Unpaid lines don't hide the delivery button, they only make it secondary. The dialog then
  // tells what is missing and blocks the delivery.
  const isReady = isReadyServiceStatus(order.status);

  return (
    <>
      {isReady && (
        <ActionButton
          label="Entregar"
          icon={PackageCheck}
          variant={serviceOrderTotals(lines).pending > 0 ? "secondary" : "primary"}
          onClick={() => setDialog("DELIVER")}
        />
      )}
      {isWarrantyActive(order, now) && (
        <ActionButton
          label="Reingreso por garantía"
          icon={ShieldCheck}
          variant="secondary"
          onClick={() => setDialog("WARRANTY")}
        />
      )}
      {isAbandonDue(order, now, settings) && (
        <ActionButton
          label="Marcar abandonado"
          icon={Archive}
          variant="secondary"
          onClick={() => setDialog("ABANDON")}
        />
      )}
      {dialog === "DELIVER" && (
        <DeliverDialog
          detail={detail}
          onClose={close}
          onDelivered={() => {
            // Closes first, so that the caller can open the delivery paper without this dialog
            // still showing.
            close();
            onDelivered();
          }}
        />
      )}
      {dialog === "WARRANTY" && (
        <WarrantyReentryDialog order={order} onClose={close} onCreated={onOpenOrder} />
      )}
      {dialog === "ABANDON" && (
        <ReasonDialog
          title="Marcar abandonado"
          icon={Archive}
          confirmLabel="Marcar abandonado"
          isReasonRequired={false}
          needsSupervisor={!isManagerRole(user.role)}
          onClose={close}
          onConfirm={async (given) => {
            // The settings go along, so the service gets the same ones that made the button
            // appear.
            const abandoning = { ...actor(), ...given, settings };
            await serviceRegistry.serviceOrders.abandon(scope, order.id, abandoning);
            // Skipped when the service rejects, which leaves the dialog open.
            close();
          }}
        >
          El equipo lleva {daysReady(order, now) ?? 0} días sin recoger. La orden {order.number} se
          cierra como abandonada y se borra el desbloqueo. No se puede deshacer.
        </ReasonDialog>
      )}
    </>
  );
}
