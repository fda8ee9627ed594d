import { formatMoney } from "#core/db/money/cents";
import type { IsoTime, UserId } from "#core/db/records/ids";
import type { OpenOrder } from "#core/db/records/salon";
import { tableTitle } from "./tableJoinRules";
import {
  elapsedClock,
  isBusyTable,
  type OrderBalances,
  shortWaiterName,
  type TableView,
  tableStatusLabels,
} from "./tableViewRules";

/** What the texts of a table need to know besides. */
export interface FloorLook {
  readonly now: IsoTime;
  readonly waiterNames: ReadonlyMap<UserId, string>;
  /** Unknown when they can't be reckoned. */
  readonly balances?: OrderBalances | undefined;
}

/** "Ocupada", or how many accounts share the table. */
export const tableStateText = ({ orders, status }: TableView): string =>
  orders.length > 1 ? `${orders.length} cuentas` : tableStatusLabels[status];

const openText = ({ openedAt }: TableView, now: IsoTime): string | undefined =>
  openedAt && `${elapsedClock(openedAt, now)} abierta`;

const waiterName = ({ waiterId }: TableView, { waiterNames }: FloorLook): string | undefined =>
  waiterId && waiterNames.get(waiterId);

/** How a table is read out. */
export function tableSpokenLabel(view: TableView, look: FloorLook): string {
  const name = waiterName(view, look);
  return [
    tableTitle(view),
    tableStateText(view),
    openText(view, look.now) ?? `${view.table.seats} asientos`,
    view.balanceCents !== undefined && `consumo ${formatMoney(view.balanceCents)}`,
    view.kitchenReady && "plato listo en cocina",
    view.isUnsent && "plato sin enviar a cocina",
    name && `mozo ${name}`,
  ]
    .filter(Boolean)
    .join(", ");
}

/** The first line of a table's menu, fact by fact. */
export function tableSummary(view: TableView, look: FloorLook): string[] {
  const name = waiterName(view, look);
  return [
    tableTitle(view),
    tableStatusLabels[view.status],
    openText(view, look.now),
    view.balanceCents !== undefined && formatMoney(view.balanceCents),
    name && `Mozo: ${name}`,
    view.orders.length > 1 && `${view.orders.length} cuentas`,
  ].filter((fact) => typeof fact === "string");
}

/** "Cuenta 2 · S/ 45.00 · Rosa Q.": which one it is of several at a table. */
export function accountText(
  { id, waiterId, waiterName }: OpenOrder,
  number: number,
  { balances, waiterNames }: FloorLook,
): string {
  const name = waiterNames.get(waiterId) ?? waiterName;
  return [
    `Cuenta ${number}`,
    balances && formatMoney(balances.get(id) ?? 0),
    name && shortWaiterName(name),
  ]
    .filter(Boolean)
    .join(" · ");
}

export type TableFilter = "ALL" | "FREE" | "BUSY" | "TO_CHARGE";

interface FilterKind {
  readonly label: string;
  readonly keeps: (view: TableView) => boolean;
}

/** In the order of their chips. */
export const tableFilters: Readonly<Record<TableFilter, FilterKind>> = {
  ALL: { label: "Todas", keeps: () => true },
  FREE: { label: "Libres", keeps: ({ status }) => status === "FREE" },
  BUSY: { label: "Ocupadas", keeps: isBusyTable },
  TO_CHARGE: { label: "Por cobrar", keeps: ({ status }) => status === "BILL_REQUESTED" },
};
