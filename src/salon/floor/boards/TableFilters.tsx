/*
 * Builds the chips that narrow a board to some of its tables, in three forms: the full row with
 * the colour legend, the same row folded into a bottom sheet, and a single chip for the filter in
 * force. They keep no filter of their own: each form reads it from the board it is given and
 * changes it through that board.
 */
import { SlidersHorizontal } from "lucide-react";
import { useState } from "react";
import { BottomSheet } from "#app/widgets/BottomSheet";
import { FilterChip } from "#app/widgets/FilterChip";
import { IconButton } from "#app/widgets/IconButton";
import { type TableFilter, tableFilters } from "../tableTextRules";
import type { AreaBoard } from "../useAreaBoard";
import { StatusLegend } from "./StatusLegend";
import styles from "./TableFilters.module.css";

/**
 * Object.keys is typed as plain strings, hence the cast. The chips follow the order of the keys in
 * tableFilters.
 */
const filters = Object.keys(tableFilters) as readonly TableFilter[];

/**
 * The number comes from the filter's own keeps test, run over areaViews: if 3 views pass, the
 * label is followed by a colon and 3.
 */
const filterLabel = (id: TableFilter, { areaViews }: AreaBoard): string =>
  `${tableFilters[id].label}: ${areaViews.filter(tableFilters[id].keeps).length}`;

interface TableFiltersProps {
  board: AreaBoard;
  /**
   * Runs after the filter was changed. The folded form passes its close function here, so one
   * choice also shuts the sheet.
   */
  onChoose?: () => void;
}

/** Which tables are shown, and what their colours say. */
export const TableFilters = ({ board, onChoose }: TableFiltersProps) => (
  <div className={styles.filters}>
    <fieldset aria-label="Filtrar mesas" className={styles.chips}>
      {filters.map((id) => (
        <FilterChip
          key={id}
          label={filterLabel(id, board)}
          isActive={id === board.filter}
          onClick={() => {
            board.changeFilter(id);
            onChoose?.();
          }}
        />
      ))}
    </fieldset>
    <StatusLegend />
  </div>
);

/** The same behind one button, where the room belongs to the tables. */
export function FoldedTableFilters({ board }: { board: AreaBoard }) {
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  const label = "Filtros y colores";
  return (
    <>
      <IconButton icon={SlidersHorizontal} label={label} framed onClick={() => setIsOpen(true)} />
      <BottomSheet isOpen={isOpen} isShort label={label} onClose={close}>
        <TableFilters board={board} onChoose={close} />
      </BottomSheet>
    </>
  );
}

/** Says that not every table is shown. A press brings back all of them. */
export const ActiveTableFilter = ({ board }: { board: AreaBoard }) =>
  board.filter !== "ALL" && (
    <div className={styles.filters}>
      <FilterChip
        label={filterLabel(board.filter, board)}
        isActive
        onClick={() => board.changeFilter("ALL")}
      />
    </div>
  );
