/*
 * Holds what a person has chosen on the floor and derives the visible tables from it on each
 * render. Areas and views come in from outside; only the chosen area, the filter and the tapped id
 * are state. Each is looked up again in the current data, so a stale id selects nothing.
 */
import { useState } from "react";
import type { DiningAreaId, DiningTableId } from "#core/db/records/salon";
import { type TableFilter, tableFilters } from "./tableTextRules";
import { areaOccupancy, type TableView } from "./tableViewRules";
import type { SalonFloor } from "./useSalonFloor";

export type AreaBoard = ReturnType<typeof useAreaBoard>;

/** Which part of the floor is in sight, and which of its tables was tapped. */
export function useAreaBoard({ areas, views }: Pick<SalonFloor, "areas" | "views">) {
  const [chosenArea, setChosenArea] = useState<DiningAreaId | null>(null);
  const [filter, setFilter] = useState<TableFilter>("ALL");
  const [selectedId, setSelectedId] = useState<DiningTableId | null>(null);

  // Falls back to the first area when none was chosen or the chosen one is gone. Without areas, no
  // table matches.
  const area = areas.find(({ id }) => id === chosenArea) ?? areas[0];
  const areaViews = views.filter(({ table }) => table.areaId === area?.id);
  const visibleViews = areaViews.filter(tableFilters[filter].keeps);
  const clearSelection = () => setSelectedId(null);

  return {
    areaTabs: areas.map(({ id, name }) => {
      // Counts the whole area, whatever the filter hides.
      const { busy, total } = areaOccupancy(views, id);
      return { id, label: `${name}: ${busy} de ${total} ocupadas` };
    }),
    areaId: area?.id ?? "",
    areaViews,
    filter,
    visibleViews,
    selected: visibleViews.find(({ table }) => table.id === selectedId),
    clearSelection,
    changeArea(areaId: DiningAreaId) {
      setChosenArea(areaId);
      clearSelection();
    },
    changeFilter(next: TableFilter) {
      setFilter(next);
      clearSelection();
    },
    toggleSelected: (tableId: DiningTableId) =>
      setSelectedId((current) => (current === tableId ? null : tableId)),
    /** Brings the table into sight, whatever was chosen. */
    select({ id, areaId }: TableView["table"]) {
      setChosenArea(areaId);
      // `selected` is searched among the visible tables, so a leftover filter could hide this one.
      setFilter("ALL");
      setSelectedId(id);
    },
  };
}
