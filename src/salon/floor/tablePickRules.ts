import type { DiningTableId, OpenOrderId } from "#core/db/records/salon";
import { joinCheckMessage, tableTitle } from "./tableJoinRules";
import type { TableView } from "./tableViewRules";

/** Somebody moves an account, or joins its table with another: the next tap says which. */
export interface TablePick {
  readonly kind: "MOVE" | "JOIN";
  readonly orderId: OpenOrderId;
  readonly fromTableId: DiningTableId;
  readonly fromLabel: string;
}

/** Null for a table without such an account. */
export function startPick(
  kind: TablePick["kind"],
  view: TableView,
  accountNumber = 1,
): TablePick | null {
  const order = view.orders[accountNumber - 1];
  if (!order) return null;
  const fromTableId = view.join?.hostTableId ?? view.table.id;
  const title = tableTitle(view);
  const fromLabel = view.orders.length > 1 ? `${title} (cuenta ${accountNumber})` : title;
  return { kind, orderId: order.id, fromTableId, fromLabel };
}

const anotherTableText = "Elige otra mesa.";

/** Why the table can't be the other one, or null. `from` is missing when it is no longer on the floor. */
export function pickRefusal(
  pick: TablePick,
  from: TableView | undefined,
  target: TableView,
): string | null {
  if (target.table.id === pick.fromTableId) return anotherTableText;
  if (pick.kind === "JOIN") return from ? joinCheckMessage(from, target) : anotherTableText;
  const { label } = target.table;
  if (target.join) return `${label} está junta con otras mesas. Elige otra mesa.`;
  if (target.orders.length > 1) {
    return `${label} tiene varias cuentas. Elige una mesa con una sola cuenta.`;
  }
  return target.orders[0]?.id === pick.orderId ? anotherTableText : null;
}

export const pickPrompt = ({ kind, fromLabel }: TablePick): string =>
  kind === "MOVE"
    ? `Toca la mesa a donde se pasa ${fromLabel}`
    : `Toca la mesa libre que se junta con ${fromLabel}`;
