import type { ReactNode } from "react";
import type { DiningTableId } from "#core/db/records/salon";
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

/** The tables of an area as cards. */
export function GridBoard({ views, look, selected, menu, onTap }: BoardProps) {
  return (
    <ul aria-label="Mesas de la zona" className={styles.grid}>
      {tableCards(views).map(({ view, tables }) => {
        const isSelected = tables.some(({ id }) => id === selected?.table.id);
        return (
          <li key={view.table.id} className={tables.length > 1 ? styles.wide : styles.place}>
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
