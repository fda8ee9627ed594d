import { Clock } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import colors from "../drawings/tableColors.module.css";
import { type TableStatus, tableStatusLabels } from "../tableViewRules";
import styles from "./StatusLegend.module.css";

const statuses = Object.keys(tableStatusLabels) as readonly TableStatus[];

/** What the colours of the tables say. */
export const StatusLegend = () => (
  <ul aria-label="Colores de las mesas" className={styles.legend}>
    {statuses.map((status) => (
      <li key={status}>
        <span
          className={classNames(
            colors[status],
            styles.swatch,
            status === "NEEDS_CLEANING" && styles.dirty,
          )}
        />
        {tableStatusLabels[status]}
      </li>
    ))}
    <li>
      <span className={styles.slow}>
        <Clock size={12} />
      </span>
      Demorada
    </li>
  </ul>
);
