import { CircleAlert, CircleCheck, Info, TriangleAlert } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import { EmptyState } from "#app/widgets/EmptyState";
import styles from "./AlertsTab.module.css";
import type { ShiftAlert } from "./shiftAlertRules";
import { formatLimaShiftTime } from "./shiftTextRules";

const severities = {
  danger: { icon: CircleAlert, label: "Grave" },
  warning: { icon: TriangleAlert, label: "Por revisar" },
  info: { icon: Info, label: "Aviso" },
} as const;

/** What somebody should ask the cashier about. */
export function AlertsTab({ alerts }: { alerts: readonly ShiftAlert[] }) {
  if (alerts.length === 0) {
    return (
      <EmptyState
        icon={CircleCheck}
        title="Sin alertas en este turno"
        description="Cuadre, anulaciones y pagos sin observaciones."
      />
    );
  }
  return (
    <ul className={styles.alerts}>
      {alerts.map(({ id, severity, title, detail, at }) => {
        const { icon: Icon, label } = severities[severity];
        return (
          <li key={id} className={classNames(styles.alert, styles[severity])}>
            <Icon size={20} />
            <div>
              <strong>{title}</strong>
              <p>{detail}</p>
              <p className={styles.facts}>
                {[label, at && formatLimaShiftTime(at)].filter(Boolean).join(" · ")}
              </p>
            </div>
          </li>
        );
      })}
    </ul>
  );
}
