import type { DiningTable, OpenOrder } from "#core/db/records/salon";
import { applyTableJoins, isTableNamedIn, tableTitle } from "../floor/tableJoinRules";
import { buildTableViews, type TableView } from "../floor/tableViewRules";

export const placesOf = (tables: readonly DiningTable[]): TableView[] =>
  applyTableJoins(buildTableViews(tables, []));

type Seated = Pick<OpenOrder, "tableId"> | null | undefined;

/** "Mesas 7 + 8". Undefined for who eats at no table, and for a table that was removed. */
export function placeOfGuests(order: Seated, places: readonly TableView[]): string | undefined {
  const view = places.find(({ table }) => table.id === order?.tableId);
  return view && tableTitle(view);
}

/** Where dishes go when their guests have moved since they ordered. They may have paid already. */
export function movedTo(
  label: string,
  order: Seated,
  places: readonly TableView[],
): string | undefined {
  const view = places.find(({ table }) => table.id === order?.tableId);
  return view && !isTableNamedIn(label, view.table) ? tableTitle(view) : undefined;
}
