/*
 * Turns the sync status of a store into one of two strips, or none. Being offline comes first and
 * hides the last error, since a retry could not get through anyway.
 */
import { CloudOff, TriangleAlert } from "lucide-react";
import { ActionButton } from "#app/widgets/ActionButton";
import { classNames } from "#app/widgets/classNames";
import { useAction } from "#app/widgets/useAction";
import type { TenantId } from "#core/db/records/ids";
import styles from "./OfflineBanner.module.css";
import { useSyncStatus } from "./useSyncStatus";

/** A strip across a phone's screen while there is no connection, or while something doesn't get through. */
export function OfflineBanner({ storeId }: { storeId?: TenantId | undefined }) {
  // The count of what waits is shown only offline, and only above zero.
  const { isOnline, pendingCount, lastError, triggerSync } = useSyncStatus(storeId);
  // Wraps the sync so that the button can show that it is busy while the retry runs.
  const retry = useAction(triggerSync);
  if (!isOnline) {
    return (
      <div role="status" className={styles.banner}>
        <CloudOff size={16} />
        <span>
          Sin conexión. Todo se guarda en este equipo.
          {pendingCount > 0 && ` Pendientes de enviar: ${pendingCount}`}
        </span>
      </div>
    );
  }
  // Without an error this renders nothing.
  return (
    lastError && (
      <div role="status" className={classNames(styles.banner, styles.error)}>
        <TriangleAlert size={16} />
        <span>
          <strong>Sin sincronizar</strong>
          {lastError}
        </span>
        <ActionButton
          label="Reintentar"
          variant="secondary"
          isBusy={retry.isRunning}
          onClick={() => void retry.run()}
        />
      </div>
    )
  );
}
