import type { ReactNode } from "react";
import { classNames } from "#app/widgets/classNames";
import type { DiningTable, DiningTableId } from "#core/db/records/salon";
import { tableGeometry } from "../drawings/tableGeometryRules";
import { tableCards } from "../tableJoinRules";
import type { FloorLook } from "../tableTextRules";
import type { TableView } from "../tableViewRules";
import styles from "./GridBoard.module.css";
import { TableCard } from "./TableCard";

/** What every way of showing the tables of an area gets. */
export interface BoardProps {
  readonly views: readonly TableView[];
  readonly look: FloorLook;
  readonly selected: TableView | undefined;
  /** The menu of the selected table, to be placed under it. */
  readonly menu: ReactNode;
  readonly onTap: (tableId: DiningTableId) => void;
}

/** A phone would draw a longer table too small to read its number. */
const longTable = 110;

function sizeOf([table, ...others]: readonly DiningTable[]): "wide" | "long" | "usual" {
  if (others.length > 0) return "wide";
  return table && tableGeometry(table).width > longTable ? "long" : "usual";
}

/** The tables of an area as cards. */
export function GridBoard({ views, look, selected, menu, onTap }: BoardProps) {
  return (
    <ul aria-label="Mesas de la zona" className={styles.grid}>
      {tableCards(views).map(({ view, tables }) => {
        const isSelected = tables.some(({ id }) => id === selected?.table.id);
        return (
          <li key={view.table.id} className={classNames(styles.place, styles[sizeOf(tables)])}>
            <TableCard
              view={view}
              tables={tables}
              look={look}
              isSelected={isSelected}
              onTap={() => onTap(view.table.id)}
            />
            {isSelected && menu}
          </li>
        );
      })}
    </ul>
  );
}
