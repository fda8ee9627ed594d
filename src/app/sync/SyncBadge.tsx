/*
 * Shows the sync status of a store as an icon with a label, and as a button when a click can help.
 * The status type from useSyncStatus picks the icon, the style and the tooltip, so the three
 * agree.
 */
import { Check, CloudOff, CloudUpload, RefreshCw, TriangleAlert } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import type { TenantId } from "#core/db/records/ids";
import styles from "./SyncBadge.module.css";
import type { SyncStatusType } from "./syncStatusRules";
import { useSyncStatus } from "./useSyncStatus";

interface SyncBadgeProps {
  storeId?: TenantId;
  className?: string;
}

/**
 * Needs an icon for each status, because the badge looks it up without a fallback.
 */
const icons = {
  offline: CloudOff,
  syncing: RefreshCw,
  error: TriangleAlert,
  pending: CloudUpload,
  synced: Check,
};

/**
 * An error is left out since its tooltip is the message itself. The Record type demands a text for
 * each other status.
 */
const explanations: Record<Exclude<SyncStatusType, "error">, string> = {
  offline:
    "Modo sin conexion activa al Hub Central. Los datos se guardan de forma segura localmente.",
  syncing: "Sincronizando transacciones locales con el servidor central...",
  pending: "Hay transacciones pendientes. Clic para forzar sincronizacion con el servidor central.",
  synced: "Todas las transacciones y stock estan sincronizados con el servidor central.",
};

/** Tells whether the store's data has reached the backend; a click sends what waits. */
export function SyncBadge({ storeId, className }: SyncBadgeProps) {
  const { statusType, statusLabel, lastError, triggerSync } = useSyncStatus(storeId);
  const Icon = icons[statusType];
  // Shared by the button and the plain span, so both look alike and carry the same tooltip.
  const look = {
    className: classNames(styles.badge, styles[statusType], className),
    title: statusType === "error" ? (lastError ?? "") : explanations[statusType],
  };
  const content = (
    <>
      <Icon size={16} className={styles.icon} />
      {statusLabel}
    </>
  );
  // Offline, syncing and synced give a plain span, which takes no click.
  const canBePressed = statusType === "error" || statusType === "pending";
  return (
    <span role="status" aria-label="Sincronización" className={styles.place}>
      {canBePressed ? (
        <button type="button" {...look} onClick={() => void triggerSync()}>
          {content}
        </button>
      ) : (
        <span {...look}>{content}</span>
      )}
    </span>
  );
}
