/*
 * Shows a danger notice for kitchen tickets that failed to print, with a button that tries all of
 * them again. The caller passes the failures in; stations and the connection shape the text, and
 * without a network there is no button to press.
 */
import { serviceRegistry } from "#app/serviceRegistry";
import { useSyncStatus } from "#app/sync/useSyncStatus";
import { ActionButton } from "#app/widgets/ActionButton";
import { Notice } from "#app/widgets/Notice";
import { useAction } from "#app/widgets/useAction";
import type { KitchenTicket } from "#core/db/records/salon";
import { useKitchenConfig } from "../kitchen/useKitchenConfig";
import { printFailureText } from "./printFailureRules";

/** Tells of what `usePrintFailures` found, and tries again. */
export function PrintFailuresBanner({ failures }: { failures: readonly KitchenTicket[] }) {
  const { stations } = useKitchenConfig();
  const { isOnline } = useSyncStatus();
  const hasNetwork = isOnline || navigator.onLine; // the shop's own reaches printers without internet
  const retry = useAction(async () => {
    await Promise.all(failures.map((ticket) => serviceRegistry.kitchenPrinting.retry(ticket)));
  }, "No se pudo imprimir la comanda");
  // Stands below the hooks, since React needs the same hooks in the same order on each render,
  // also when the list is empty or becomes so after a retry.
  if (failures.length === 0) return null;
  return (
    <Notice
      variant="danger"
      action={
        hasNetwork && (
          <ActionButton
            label="Reintentar"
            variant="secondary"
            size="sm"
            isBusy={retry.isRunning}
            onClick={retry.run}
          />
        )
      }
    >
      {printFailureText(failures, stations, hasNetwork)}
      {retry.error && `. ${retry.error}`}
    </Notice>
  );
}
