import { BellRing } from "lucide-react";
import { classNames } from "#app/widgets/classNames";
import type { TableView } from "../tableViewRules";
import styles from "./KitchenMarks.module.css";

interface KitchenMarksProps {
  view: TableView;
  className?: string | undefined;
}

/** What waits at this table to be sent to the kitchen, or to be served. */
export function KitchenMarks({ view, className }: KitchenMarksProps) {
  if (!view.kitchenReady && !view.isUnsent) return null;
  return (
    <span className={classNames(styles.marks, className)}>
      {view.kitchenReady && (
        <span title="Plato listo en cocina" className={styles.mark}>
          <BellRing size={12} />
          Listo
        </span>
      )}
      {view.isUnsent && (
        <span title="Plato sin enviar a cocina" className={classNames(styles.mark, styles.unsent)}>
          Sin enviar
        </span>
      )}
    </span>
  );
}
