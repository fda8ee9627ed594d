import { History } from "lucide-react";
import { EmptyState } from "#app/widgets/EmptyState";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { displayTime } from "#core/calendar";
import styles from "./AuditEntryList.module.css";
import {
  type AuditEntry,
  auditActionStyle,
  auditDetailText,
  groupAuditEntriesByDay,
} from "./activityRules";

interface AuditEntryListProps {
  entries: readonly AuditEntry[];
  /** All of them are about one business: its name would say nothing. */
  hidesTenant?: boolean;
}

/** What happened, day by day. */
export function AuditEntryList({ entries, hidesTenant = false }: AuditEntryListProps) {
  if (entries.length === 0) {
    return (
      <EmptyState
        icon={History}
        title="Sin actividad registrada"
        description="Aqui aparecen los cambios hechos desde el panel."
      />
    );
  }
  return groupAuditEntriesByDay(entries, Date.now()).map(({ day, label, entries: ofDay }) => (
    <section key={day} aria-label={label} className={styles.day}>
      <h3>
        {label} · {ofDay.length}
      </h3>
      <ul>
        {ofDay.map((entry) => {
          const [action, badge] = auditActionStyle(entry.action);
          return (
            <li key={entry.id}>
              <time dateTime={entry.createdAt}>{displayTime(entry.createdAt)}</time>
              <span className={styles.action}>
                <StatusBadge variant={badge} dot={false}>
                  {action}
                </StatusBadge>
              </span>
              {!hidesTenant && entry.tenantName && <strong>{entry.tenantName}</strong>}
              <span className={styles.detail}>{auditDetailText(entry)}</span>
              <span className={styles.actor}>{entry.actorEmail ?? "Sistema"}</span>
            </li>
          );
        })}
      </ul>
    </section>
  ));
}
