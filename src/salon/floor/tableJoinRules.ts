import type { IsoTime } from "#core/db/records/ids";
import type { DiningTable, DiningTableId } from "#core/db/records/salon";
import { isInScope } from "#core/db/scopeRules";
import { groupBy } from "#core/groupByRules";
import type { TableJoin, TableView } from "./tableViewRules";

// Tables that are pushed together share the account of their host.

/** Why two tables can't be joined, or null. */
export function joinCheckMessage(host: TableView, other: TableView): string | null {
  const { label } = other.table;
  if (host.table.id === other.table.id) return "Elige otra mesa.";
  if (other.join && other.join.groupId === host.join?.groupId) {
    return `${label} ya está junta con esta mesa.`;
  }
  if (other.join) return `${label} ya está junta con otras mesas. Sepáralas primero.`;
  return other.orders.length > 0
    ? `${label} tiene su propia cuenta. Para juntar las cuentas usa Cambiar de mesa.`
    : null;
}

/** Both tables as they are stored. One that is alone in its group counts as not joined. */
export function joinTableRecords(
  activeTables: readonly DiningTable[],
  hostId: DiningTableId,
  otherId: DiningTableId,
  newGroupId: string,
  now: IsoTime,
): DiningTable[] {
  const host = activeTables.find(({ id }) => id === hostId);
  const other = activeTables.find(({ id }) => id === otherId);
  if (!host || !other || !isInScope(other, host)) {
    throw new Error("La mesa no existe en esta tienda");
  }
  if (joinGroupOf(activeTables, other)) {
    throw new Error(`${other.label} ya está junta con otras mesas`);
  }
  const joinGroupId = joinGroupOf(activeTables, host) ?? newGroupId;
  return [host, other].map((table) => ({ ...table, joinGroupId, updatedAt: now }));
}

/** The table and all that were pushed together with it. */
export function joinedWith(
  tables: readonly DiningTable[],
  tableId: DiningTableId,
): ReadonlySet<DiningTableId> {
  const groupId = tables.find(({ id }) => id === tableId)?.joinGroupId;
  const members = tables.filter(({ active, joinGroupId }) => active && joinGroupId === groupId);
  return new Set([tableId, ...(groupId ? members.map(({ id }) => id) : [])]);
}

function joinGroupOf(tables: readonly DiningTable[], table: DiningTable): string | undefined {
  const { id, joinGroupId } = table;
  const hasCompany = tables.some(
    (other) => other.active && other.id !== id && other.joinGroupId === joinGroupId,
  );
  return hasCompany ? joinGroupId : undefined;
}

export const splitTableRecords = (
  activeTables: readonly DiningTable[],
  joinGroupId: string,
  now: IsoTime,
): DiningTable[] =>
  activeTables
    .filter((table) => table.joinGroupId === joinGroupId)
    .map(({ joinGroupId: _left, ...table }) => ({ ...table, updatedAt: now }));

/** Tables without an account of their own show that of their group. */
export function applyTableJoins(views: readonly TableView[]): TableView[] {
  const joined = views.filter(({ table }) => table.joinGroupId);
  const groups = groupBy(joined, ({ table }) => table.joinGroupId);
  return views.map((view) => {
    const members = groups.get(view.table.joinGroupId) ?? [];
    const host = members.find(({ orders }) => orders.length > 0) ?? lowestNumber(members);
    if (!host || members.length < 2 || !view.table.joinGroupId) return view;
    const join: TableJoin = {
      groupId: view.table.joinGroupId,
      numbers: members.map(({ table }) => table.number).sort((a, b) => a - b),
      hostTableId: host.table.id,
    };
    const isOwnAccount = view === host || view.orders.length > 0;
    return isOwnAccount ? { ...view, join } : { ...host, table: view.table, join };
  });
}

const lowestNumber = (views: readonly TableView[]): TableView | undefined =>
  [...views].sort((a, b) => a.table.number - b.table.number)[0];

/** A place on the board: a table, with those that share its account. */
export interface TableCardView {
  readonly view: TableView;
  readonly tables: readonly DiningTable[];
}

/**
 * Joined tables stand together on the board. One that got an account of its own on a device that was out of touch keeps
 * its place: nobody would find the account otherwise.
 */
export function tableCards(views: readonly TableView[]): TableCardView[] {
  const hosts = new Map(views.map((view) => [view.table.id, view]));
  const hostOf = (view: TableView): TableView => {
    const host = view.join && hosts.get(view.join.hostTableId);
    return host?.orders[0]?.id === view.orders[0]?.id ? (host ?? view) : view;
  };
  const groups = groupBy(views, hostOf);
  return views
    .filter((view) => hostOf(view) === view)
    .map((view) => ({ view, tables: (groups.get(view) ?? [view]).map(({ table }) => table) }));
}

/** Each joined table with the next one of its group. */
export function joinLines(tables: readonly DiningTable[]): [DiningTable, DiningTable][] {
  const joined = tables.filter(({ joinGroupId }) => joinGroupId);
  return [...groupBy(joined, ({ joinGroupId }) => joinGroupId).values()].flatMap((group) =>
    group
      .slice(1)
      .map((table, index): [DiningTable, DiningTable] => [group[index] ?? table, table]),
  );
}

/** "Mesas 3 + 4" */
export const joinedTablesTitle = ({ numbers }: TableJoin): string => `Mesas ${numbers.join(" + ")}`;

/** What a table is called, together with those that it is joined with. */
export const tableTitle = ({ table, join }: Pick<TableView, "table" | "join">): string =>
  join ? joinedTablesTitle(join) : table.label;

/** Whether a title that was given earlier means this table, also when the joined ones have parted since. */
export const isTableNamedIn = (
  title: string,
  { label, number }: Pick<DiningTable, "label" | "number">,
): boolean =>
  title === label ||
  (title.startsWith("Mesas ") && title.slice(6).split(" + ").includes(String(number)));

/** The group of a table that an account has left, once none of its tables has one any more. */
export function groupToSplit(
  tables: readonly DiningTable[],
  busyTableIds: ReadonlySet<DiningTableId>,
  tableId: DiningTableId,
): string | undefined {
  const isBusy = [...joinedWith(tables, tableId)].some((id) => busyTableIds.has(id));
  return isBusy ? undefined : tables.find(({ id }) => id === tableId)?.joinGroupId;
}
