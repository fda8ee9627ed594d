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

export const isJoinedGuestTable = ({ table, join }: Pick<TableView, "table" | "join">): boolean =>
  join !== undefined && join.hostTableId !== table.id;

/** "Mesas 3 + 4" */
export const joinedTablesTitle = ({ numbers }: TableJoin): string => `Mesas ${numbers.join(" + ")}`;

/** The group of a table that an account has left, once none of its tables has one any more. */
export function groupToSplit(
  tables: readonly DiningTable[],
  busyTableIds: ReadonlySet<DiningTableId>,
  tableId: DiningTableId,
): string | undefined {
  const groupId = tables.find(({ id }) => id === tableId)?.joinGroupId;
  if (!groupId) return undefined;
  const members = tables.filter(({ joinGroupId }) => joinGroupId === groupId);
  return members.some(({ id }) => busyTableIds.has(id)) ? undefined : groupId;
}
