import { daySpan, limaDate } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, UserId } from "#core/db/records/ids";
import type {
  DiningTableId,
  OpenOrder,
  OpenOrderId,
  OrderLine,
  OrderLineId,
} from "#core/db/records/salon";
import { assertScope, isInScope, type Scope } from "#core/db/scopeRules";

// Each runs inside a transaction of its caller.

/** What a change of an account touches. */
export const openOrderTables = [
  "openOrders",
  "orderLines",
  "orderEvents",
  "diningTables",
  "soldOutItems",
  "products",
  "tenants",
  "users",
] as const satisfies readonly (keyof LocalDatabase)[];

/** What somebody is called. It is kept beside his id: people leave. */
export const nameOf = async (
  db: LocalDatabase,
  userId: UserId | undefined,
): Promise<string | undefined> => (userId ? (await db.users.get(userId))?.name : undefined);

/** Voided lines with the names of who voided them and who agreed: the backend notes beside his on which phone he did. */
export const withVoidNames = (
  db: LocalDatabase,
  lines: readonly OrderLine[],
): Promise<OrderLine[]> =>
  Promise.all(
    lines.map(async (line) => {
      const voidedByName = await nameOf(db, line.voidedBy);
      const voidAuthorizedByName =
        line.voidAuthorizedByName ?? (await nameOf(db, line.voidAuthorizedBy));
      return {
        ...line,
        ...(voidedByName && { voidedByName }),
        ...(voidAuthorizedByName && { voidAuthorizedByName }),
      };
    }),
  );

export async function loadOpenOrder(
  db: LocalDatabase,
  scope: Scope,
  orderId: OpenOrderId,
): Promise<OpenOrder> {
  assertScope(scope);
  const order = await db.openOrders.get(orderId);
  if (order && isInScope(order, scope)) return order;
  throw new Error("La cuenta no existe en esta tienda");
}

/** All its lines, paid and voided ones too, in the order in which they came. */
export async function loadOrderLines(
  db: LocalDatabase,
  scope: Scope,
  orderId: OpenOrderId,
): Promise<OrderLine[]> {
  assertScope(scope);
  const lines = await db.orderLines.where("orderId").equals(orderId).toArray();
  return lines.filter((line) => isInScope(line, scope)).sort(byCreation);
}

const byCreation = (a: OrderLine, b: OrderLine): number =>
  a.createdAt === b.createdAt ? a.id.localeCompare(b.id) : a.createdAt < b.createdAt ? -1 : 1;

export async function loadOrderLine(
  db: LocalDatabase,
  scope: Scope,
  lineId: OrderLineId,
): Promise<OrderLine> {
  assertScope(scope);
  const line = await db.orderLines.get(lineId);
  if (line && isInScope(line, scope)) return line;
  throw new Error("La linea no existe en esta tienda");
}

/** Whatever its type or state. */
export async function ordersOpenedOnDay(
  db: LocalDatabase,
  scope: Scope,
  time: IsoTime,
): Promise<OpenOrder[]> {
  assertScope(scope);
  const { from, until } = daySpan(limaDate(time));
  return db.openOrders
    .where("[tenantId+storeId+openedAt]")
    .between([scope.tenantId, scope.storeId, from], [scope.tenantId, scope.storeId, until])
    .toArray();
}

export async function assertActiveTable(
  db: LocalDatabase,
  scope: Scope,
  tableId: DiningTableId,
): Promise<void> {
  assertScope(scope);
  const table = await db.diningTables.get(tableId);
  if (table?.active && isInScope(table, scope)) return;
  throw new Error("La mesa no existe en esta tienda");
}
