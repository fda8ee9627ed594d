import type { DiningTable, OpenOrder, OpenOrderType, OrderLine } from "#core/db/records/salon";
import { applyTableJoins, isTableNamedIn, tableTitle } from "../floor/tableJoinRules";
import { buildTableViews, type TableView } from "../floor/tableViewRules";
import { orderDisplayLabel } from "../orders/openOrderRules";

export const placesOf = (tables: readonly DiningTable[]): TableView[] =>
  applyTableJoins(buildTableViews(tables, []));

type Seated = Pick<OpenOrder, "tableId" | "orderNumber"> | null | undefined;

const viewOf = (order: Seated, places: readonly TableView[]): TableView | undefined =>
  places.find(({ table }) => table.id === order?.tableId);

/** "Mesas 7 + 8". Undefined for who eats at no table, and for a table that was removed. */
export function placeOfGuests(order: Seated, places: readonly TableView[]): string | undefined {
  const view = viewOf(order, places);
  return view && tableTitle(view);
}

/**
 * Where dishes go when their guests have moved since they ordered, or when their order got another number: another till
 * had given theirs, too. They may have paid already.
 */
export function movedTo(
  label: string,
  order: Seated,
  places: readonly TableView[],
): string | undefined {
  const view = viewOf(order, places);
  if (view) return isTableNamedIn(label, view.table) ? undefined : tableTitle(view);
  const name = order?.orderNumber && orderDisplayLabel(order);
  return name && name !== label ? name : undefined;
}

/** What the kitchens' earlier papers call these guests, who have changed tables since. */
export const formerLabels = (
  label: string,
  dishes: readonly Pick<OrderLine, "sentLabel">[],
): string[] =>
  [...new Set(dishes.map(({ sentLabel = label }) => sentLabel))].filter((told) => told !== label);

interface MovedDishes {
  readonly orderType?: OpenOrderType | undefined;
  readonly movedTo?: string | undefined;
}

/** After "ahora": "en Mesa 4", or "Orden 3". */
export const movedText = ({ orderType, movedTo }: MovedDishes) =>
  orderType === "DINE_IN" ? `en ${movedTo}` : movedTo;
