import { classNames } from "#app/widgets/classNames";
import colors from "../drawings/tableColors.module.css";
import { tableSpokenLabel, tableStateText } from "../tableTextRules";
import { elapsedClock, isSlowTable, shortWaiterName } from "../tableViewRules";
import type { BoardProps } from "./GridBoard";
import { KitchenMarks } from "./KitchenMarks";
import styles from "./ServiceBoard.module.css";

/** The tables of an area as large tiles, to be read from afar. */
export function ServiceBoard({ views, look, selected, menu, onTap }: BoardProps) {
  return (
    <ul aria-label="Tablero de servicio" className={styles.board}>
      {views.map((view) => {
        const { table, status, waiterId, openedAt } = view;
        const isSelected = table.id === selected?.table.id;
        const waiter = waiterId && look.waiterNames.get(waiterId);
        return (
          <li key={table.id} className={styles.place}>
            <button
              type="button"
              aria-label={tableSpokenLabel(view, look)}
              aria-pressed={isSelected}
              className={classNames(
                colors[status],
                styles.tile,
                status === "NEEDS_CLEANING" && styles.dirty,
                isSelected && styles.selected,
              )}
              onClick={() => onTap(table.id)}
            >
              <span className={styles.waiter}>{waiter && shortWaiterName(waiter)}</span>
              <KitchenMarks view={view} className={styles.marks} />
              <strong className={styles.number}>{table.number}</strong>
              <span className={styles.state}>{tableStateText(view)}</span>
              <span className={classNames(isSlowTable(view, look.now) && styles.slow)}>
                {openedAt && elapsedClock(openedAt, look.now)}
              </span>
            </button>
            {isSelected && menu}
          </li>
        );
      })}
    </ul>
  );
}
