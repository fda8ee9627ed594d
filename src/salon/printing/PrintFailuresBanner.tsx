import { useLiveQuery } from "dexie-react-hooks";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import type { KitchenTicket, OpenOrderId } from "#core/db/records/salon";
import { useKitchenConfig } from "../kitchen/useKitchenConfig";
import styles from "./PrintFailuresBanner.module.css";

/** Dishes that no kitchen knows of, because its printer failed; of one account, or of all. */
export function PrintFailuresBanner({ orderId }: { orderId?: OpenOrderId }) {
  const { storeId } = useSession();
  const { stations } = useKitchenConfig();
  const allFailures = useLiveQuery(
    () => serviceRegistry.kitchenPrinting.getFailures({ tenantId: storeId, storeId }),
    [storeId],
  );
  const failures = allFailures?.filter((ticket) => !orderId || ticket.orderId === orderId);
  if (!failures?.length) return null;
  return (
    <ul aria-label="Comandas sin imprimir" className={styles.failures}>
      {failures.map((ticket) => (
        <li key={ticket.id}>
          <PrintFailure
            ticket={ticket}
            stationName={stations.find(({ id }) => id === ticket.stationId)?.name ?? "Cocina"}
          />
        </li>
      ))}
    </ul>
  );
}

function PrintFailure({ ticket, stationName }: { ticket: KitchenTicket; stationName: string }) {
  const retry = useAction(
    () => serviceRegistry.kitchenPrinting.retry(ticket),
    "No se pudo imprimir la comanda",
  );
  const reason = retry.error ?? ticket.lastPrintError;
  return (
    <Notice
      variant="danger"
      action={
        <ActionButton
          label="Reintentar"
          variant="secondary"
          size="sm"
          isBusy={retry.isRunning}
          onClick={retry.run}
        />
      }
    >
      La comanda de {ticket.label} para {stationName} no llegó a cocina
      {reason && `: ${reason}`}
    </Notice>
  );
}
