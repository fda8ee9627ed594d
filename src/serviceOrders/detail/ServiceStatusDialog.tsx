import { ArrowRightLeft } from "lucide-react";
import { useId } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import type { ServiceOrder, ServiceStatus } from "#core/db/records/serviceOrder";
import { serviceOrderBoardStatuses } from "../lists/serviceListRules";
import { canChangeServiceStatus, serviceStatusLabel } from "../orders/serviceStatusRules";
import { useServiceActor } from "../useServiceActor";
import styles from "./ServiceStatusDialog.module.css";

interface ServiceStatusDialogProps {
  order: ServiceOrder;
  onClose: () => void;
}

/** How far the repair is. Handing over, cancelling and giving up have steps of their own. */
export function ServiceStatusDialog({ order, onClose }: ServiceStatusDialogProps) {
  const { scope, actor } = useServiceActor();
  const change = useAction(async (status: ServiceStatus) => {
    await serviceRegistry.serviceOrders.changeStatus(scope, order.id, status, actor());
    onClose();
  });
  return (
    <ModalShell
      id={useId()}
      title="Cambiar estado"
      icon={ArrowRightLeft}
      onClose={onClose}
      isBusy={change.isRunning}
    >
      <div className={styles.choices}>
        {serviceOrderBoardStatuses
          .filter((status) => canChangeServiceStatus(order.status, status))
          .map((status) => (
            <ActionButton
              key={status}
              label={serviceStatusLabel(status)}
              variant="secondary"
              size="lg"
              isBusy={change.isRunning}
              onClick={() => change.run(status)}
            />
          ))}
        {change.error && <Notice variant="danger">{change.error}</Notice>}
      </div>
    </ModalShell>
  );
}
