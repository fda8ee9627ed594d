import { CloudOff } from "lucide-react";
import type { TenantId } from "#core/db/records/ids";
import styles from "./OfflineBanner.module.css";
import { useSyncStatus } from "./useSyncStatus";

/** A strip across a phone's screen while there is no connection. */
export function OfflineBanner({ storeId }: { storeId?: TenantId | undefined }) {
  const { isOnline, pendingCount } = useSyncStatus(storeId);
  if (isOnline) return null;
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
