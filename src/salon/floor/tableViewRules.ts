/*
 * Turns stored tables and orders into the views that the salon shows, and answers small questions
 * about them: status, time open, what is owed, how full an area is. `buildTableViews` does the
 * main step, matching live orders to active tables; `orderBalances` can supply its amounts
 * beforehand. Its result has no `join` and no ready dishes yet: `applyTableJoins` and
 * `markKitchenReady` add these by returning new views. Nothing here changes its input or reads the
 * clock, so callers pass the current time in.
 */
import { addCents, type Cents, sumCents } from "#core/db/money/cents";
import type { IsoTime, UserId } from "#core/db/records/ids";
import type {
  DiningAreaId,
  DiningTable,
  DiningTableId,
  OpenOrder,
  OpenOrderId,
  OrderLine,
} from "#core/db/records/salon";
import { isInScope } from "#core/db/scopeRules";
import { groupBy } from "#core/groupByRules";
import { isLiveOrder } from "../orders/openOrderRules";
import { lineAmountCents, unpaidLines } from "../orders/orderLineRules";

/** A table as the salon shows it. */
export interface TableView {
  readonly table: DiningTable;
  readonly status: TableStatus;
  /** Its open accounts, the oldest first. */
  readonly orders: readonly OpenOrder[];
  /**
   * Taken from the oldest account, as is `waiterId`; both are absent when the table has none.
   */
  readonly openedAt?: IsoTime;
  /**
   * Sum over all accounts at the table, 0 when it is free.
   */
  readonly guests: number;
  readonly waiterId?: UserId;
  /** What is still owed. Absent for a free table, and while nobody knows. */
  readonly balanceCents?: Cents;
  /** A dish waits to be served. */
  readonly kitchenReady: boolean;
  /** A dish waits to be sent to the kitchen. */
  readonly isUnsent: boolean;
  /**
   * Absent until `applyTableJoins` has run, and afterwards for tables that stand alone.
   */
  readonly join?: TableJoin;
}

/** Tables that were pushed together and share an account. */
export interface TableJoin {
  readonly groupId: string;
  readonly numbers: readonly number[];
  /**
   * The table whose account the group shows; without any account, the one with the lowest number.
   */
  readonly hostTableId: DiningTableId;
}

export type TableStatus = "FREE" | "OCCUPIED" | "BILL_REQUESTED" | "NEEDS_CLEANING";

/** In the order of the legend. */
export const tableStatusLabels: Readonly<Record<TableStatus, string>> = {
  FREE: "Libre",
  OCCUPIED: "Ocupada",
  BILL_REQUESTED: "Pidió cuenta",
  NEEDS_CLEANING: "Por limpiar",
};

export const isBusyTable = ({ status }: Pick<TableView, "status">): boolean =>
  status === "OCCUPIED" || status === "BILL_REQUESTED";

export function tableStatus(
  { needsCleaning }: Pick<DiningTable, "needsCleaning">,
  orders: readonly OpenOrder[],
): TableStatus {
  // One open account is enough: with one OPEN and one awaiting payment, the table stays occupied.
  // Cleaning counts only once no account is left.
  if (orders.some(({ status }) => status === "OPEN")) return "OCCUPIED";
  if (orders.length > 0) return "BILL_REQUESTED";
  return needsCleaning ? "NEEDS_CLEANING" : "FREE";
}

export type OrderBalances = ReadonlyMap<OpenOrderId, Cents>;

/** What each account still owes. */
export function orderBalances(lines: readonly OrderLine[]): OrderBalances {
  const balances = new Map<OpenOrderId, Cents>();
  for (const line of unpaidLines(lines)) {
    // An order without unpaid lines never gets an entry, so readers take a missing balance as 0.
    const owed = balances.get(line.orderId) ?? 0;
    balances.set(line.orderId, addCents(owed, lineAmountCents(line)));
  }
  return balances;
}

export function buildTableViews(
  tables: readonly DiningTable[],
  orders: readonly OpenOrder[],
  balances?: OrderBalances,
  unsentIds: ReadonlySet<OpenOrderId> = new Set(),
): TableView[] {
  const ofTables = groupBy(
    orders.filter((order) => order.tableId && isLiveOrder(order)),
    ({ tableId }) => tableId,
  );
  // `filter` makes a new array, so the sort leaves the caller's list alone.
  return tables
    .filter(({ active }) => active)
    .sort((a, b) => a.number - b.number)
    .map((table) => {
      // A matching table id isn't enough: an order from another scope is dropped here.
      const own = (ofTables.get(table.id) ?? [])
        .filter((order) => isInScope(order, table))
        .sort((a, b) => (a.openedAt < b.openedAt ? -1 : 1));
      const [oldest] = own;
      return {
        table,
        status: tableStatus(table, own),
        orders: own,
        ...(oldest && { openedAt: oldest.openedAt, waiterId: oldest.waiterId }),
        guests: own.reduce((sum, { guests }) => sum + guests, 0),
        ...(oldest &&
          balances && { balanceCents: sumCents(own.map(({ id }) => balances.get(id) ?? 0)) }),
        kitchenReady: false,
        isUnsent: own.some(({ id }) => unsentIds.has(id)),
      };
    });
}

/** Live accounts that no table of the floor shows: of the counter, or of a table that was removed elsewhere. */
export function ordersWithoutTable(
  orders: readonly OpenOrder[],
  tables: readonly DiningTable[],
): OpenOrder[] {
  // Only active tables count as shown, so an account on a switched-off table turns up in this
  // list.
  const shown = new Set(tables.filter(({ active }) => active).map(({ id }) => id));
  return orders.filter(
    (order) => isLiveOrder(order) && !(order.tableId && shown.has(order.tableId)),
  );
}

export function markKitchenReady(
  views: readonly TableView[],
  readyOrderIds: ReadonlySet<OpenOrderId>,
): TableView[] {
  return views.map((view) => {
    const kitchenReady = view.orders.some(({ id }) => readyOrderIds.has(id));
    // An unchanged view is returned as the same object, so comparisons by identity still hold.
    return kitchenReady === view.kitchenReady ? view : { ...view, kitchenReady };
  });
}

export const slowTableMinutes = 90;

/**
 * Rounds down. A start later than `to` gives 0, and so does an unreadable time, whose NaN falls
 * through to `|| 0`.
 */
const wholeMinutes = (from: IsoTime, to: IsoTime): number =>
  Math.max(0, Math.floor((Date.parse(to) - Date.parse(from)) / 60_000) || 0);

/** 01:35 */
export function elapsedClock(from: IsoTime, to: IsoTime): string {
  // 95 minutes become 1 and 35, shown as 01:35. Hours don't wrap at 24: 1500 minutes give 25:00.
  const minutes = wholeMinutes(from, to);
  const twoDigits = (value: number) => String(value).padStart(2, "0");
  return `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
}

export const isSlowTable = ({ openedAt }: Pick<TableView, "openedAt">, now: IsoTime): boolean =>
  openedAt !== undefined && wholeMinutes(openedAt, now) >= slowTableMinutes;

/** "Rosa Q." */
export function shortWaiterName(name: string): string {
  const words = name.trim().split(/\s+/);
  // A single word stays as it is and a blank name gives an empty string. With three words the
  // middle one is skipped.
  const [first = "", ...rest] = words;
  const last = rest.at(-1);
  return last ? `${first} ${last.charAt(0).toUpperCase()}.` : first;
}

export function areaOccupancy(
  views: readonly TableView[],
  areaId: DiningAreaId,
): { readonly busy: number; readonly total: number } {
  const ofArea = views.filter(({ table }) => table.areaId === areaId);
  return { busy: ofArea.filter(isBusyTable).length, total: ofArea.length };
}
