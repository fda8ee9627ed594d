import { isManagerRole } from "#admin/staff/roleRules";
import type { CustomerId, DeviceId, IsoTime, TenantId, UserId } from "#core/db/records/ids";
import type {
  DiningTableId,
  OpenOrder,
  OpenOrderId,
  OpenOrderStatus,
  OpenOrderType,
  OrderLine,
} from "#core/db/records/salon";
import type { UserRole } from "#core/db/records/user";
import { isInScope } from "#core/db/scopeRules";

// What may happen to an account. Each rule gives back the changed record, or throws a sentence for the screen.

export interface NewOrder {
  readonly id: OpenOrderId;
  readonly tenantId: TenantId;
  readonly storeId: TenantId;
  readonly type: OpenOrderType;
  readonly tableId?: DiningTableId | undefined;
  readonly waiterId: UserId;
  readonly guests?: number | undefined;
  readonly deviceId: DeviceId;
  readonly now: IsoTime;
  readonly customerId?: CustomerId | undefined;
  readonly note?: string | undefined;
}

/** Who does something, and when. */
export interface Actor {
  readonly actorId: UserId;
  readonly now: IsoTime;
}

export const maxGuests = 99;

const transitions: Readonly<Record<OpenOrderStatus, readonly OpenOrderStatus[]>> = {
  OPEN: ["BILL_REQUESTED", "CLOSED", "VOID"],
  BILL_REQUESTED: ["OPEN", "CLOSED", "VOID"],
  CLOSED: ["OPEN"],
  VOID: [],
};

export const isLiveOrder = ({ status }: Pick<OpenOrder, "status">): boolean =>
  status === "OPEN" || status === "BILL_REQUESTED";

/** What became of an account that isn't live any more. */
export const endedWord = ({ status }: Pick<OpenOrder, "status">): string =>
  status === "VOID" ? "anulada" : "cerrada";

/** Every account that isn't served at a table. */
export const isCounterOrder = ({ type }: Pick<OpenOrder, "type">): boolean => type !== "DINE_IN";

/** A new account. A counter order gets its number when it is stored. */
export function buildNewOrder(input: NewOrder): OpenOrder {
  const { id, tenantId, storeId, type, tableId, waiterId, deviceId, now } = input;
  const { customerId, note, guests = type === "DINE_IN" ? 1 : 0 } = input;
  if (!Number.isSafeInteger(guests) || guests < 0) {
    throw new Error(`Comensales invalidos: ${guests}`);
  }
  if (type === "DINE_IN" && !tableId) throw new Error("Una cuenta en mesa necesita la mesa");
  if (type === "DINE_IN" && guests < 1) {
    throw new Error("Una cuenta en mesa necesita al menos 1 comensal");
  }
  requireOrderField(id, "el id");
  requireOrderField(tenantId, "el negocio");
  requireOrderField(storeId, "la tienda");
  requireOrderField(waiterId, "el mesero");
  requireOrderField(deviceId, "el equipo");
  return {
    id,
    tenantId,
    storeId,
    type,
    ...(tableId && { tableId }),
    waiterId,
    guests,
    status: "OPEN",
    openedAt: now,
    openedByDeviceId: deviceId,
    ...(customerId && { customerId }),
    ...(note && { note }),
    updatedAt: now,
  };
}

function requireOrderField(value: string, what: string): void {
  if (!value.trim()) throw new Error(`Falta ${what} en la cuenta`);
}

export function transitionOrder(order: OpenOrder, to: OpenOrderStatus, now: IsoTime): OpenOrder {
  if (!transitions[order.status].includes(to)) {
    throw new Error(`La cuenta no puede pasar de ${order.status} a ${to}`);
  }
  const { closedAt: _reopened, ...rest } = order;
  const isOver = to === "CLOSED" || to === "VOID";
  return { ...rest, status: to, ...(isOver && { closedAt: now }), updatedAt: now };
}

/** Something is added to the account: a bill that was printed no longer holds. */
export const reopenBilled = (order: OpenOrder, now: IsoTime): OpenOrder =>
  order.status === "BILL_REQUESTED" ? transitionOrder(order, "OPEN", now) : order;

type ChargedLine = Pick<OrderLine, "orderId" | "voidedAt" | "saleId">;

/** Everything that was ordered is paid. An account whose lines were all voided isn't: it is empty. */
export function isOrderFullyCharged(order: OpenOrder, lines: readonly ChargedLine[]): boolean {
  const active = lines.filter((line) => line.orderId === order.id && !line.voidedAt);
  return isLiveOrder(order) && active.length > 0 && active.every((line) => line.saleId);
}

export function toClosedOrder(
  order: OpenOrder,
  lines: readonly ChargedLine[],
  now: IsoTime,
): OpenOrder {
  if (!isOrderFullyCharged(order, lines)) {
    throw new Error("La cuenta tiene consumo sin cobrar o esta vacia");
  }
  return transitionOrder(order, "CLOSED", now);
}

/** The account once its last dish is paid or voided: closed as soon as nothing is owed and something was paid. */
export const settledOrder = (
  order: OpenOrder,
  lines: readonly ChargedLine[],
  now: IsoTime,
): OpenOrder => (isOrderFullyCharged(order, lines) ? toClosedOrder(order, lines, now) : order);

/** What was paid of an account can't be void with it: of the rest each dish is. */
export const hasChargedLines = (order: OpenOrder, lines: readonly ChargedLine[]): boolean =>
  lines.some((line) => line.orderId === order.id && !line.voidedAt && line.saleId);

export function toVoidedOrder(
  order: OpenOrder,
  lines: readonly ChargedLine[],
  now: IsoTime,
): OpenOrder {
  if (!isLiveOrder(order) || hasChargedLines(order, lines))
    throw new Error("La cuenta ya tiene consumo cobrado");
  return transitionOrder(order, "VOID", now);
}

export function moveOrderToTable(
  order: OpenOrder,
  tableId: DiningTableId,
  now: IsoTime,
): OpenOrder {
  if (!isLiveOrder(order)) throw new Error(`No se mueve una cuenta ${endedWord(order)}`);
  if (isCounterOrder(order)) {
    throw new Error("Solo se mueve de mesa una cuenta servida en mesa");
  }
  if (!tableId.trim()) throw new Error("Falta la mesa de destino");
  if (order.tableId === tableId) throw new Error("La cuenta ya esta en esa mesa");
  return { ...order, tableId, updatedAt: now };
}

/** The account that takes over the other one's dishes and guests. */
export function mergeIntoOrder(target: OpenOrder, source: OpenOrder, now: IsoTime): OpenOrder {
  if (target.id === source.id) throw new Error("No se une una cuenta consigo misma");
  if (!isInScope(source, target)) throw new Error("Las cuentas son de tiendas distintas");
  if (!isLiveOrder(target) || !isLiveOrder(source)) {
    throw new Error("Solo se unen cuentas abiertas");
  }
  const guests = target.guests + source.guests;
  return { ...reopenBilled(target, now), guests, updatedAt: now };
}

export interface SeatingChange {
  readonly waiterId?: UserId | undefined;
  readonly guests?: number | undefined;
}

/** The order itself when nothing differs: there is nothing to write then. */
export function applySeatingChange(
  order: OpenOrder,
  { waiterId, guests }: SeatingChange,
  now: IsoTime,
): OpenOrder {
  if (!isLiveOrder(order)) {
    throw new Error(`No se cambia el mozo ni los comensales de una cuenta ${endedWord(order)}`);
  }
  if (waiterId !== undefined && !waiterId.trim()) throw new Error("Falta el mozo de la cuenta");
  if (guests !== undefined) {
    if (isCounterOrder(order)) throw new Error("Solo una cuenta en mesa lleva comensales");
    validateGuests(guests);
  }
  const changed = { waiterId: waiterId ?? order.waiterId, guests: guests ?? order.guests };
  if (changed.waiterId === order.waiterId && changed.guests === order.guests) return order;
  return { ...order, ...changed, updatedAt: now };
}

/** What leaves the house is packed: the kitchens read it on their tickets. */
export function markTakeaway(order: OpenOrder, isTakeaway: boolean, now: IsoTime): OpenOrder {
  if (!isLiveOrder(order) || !isCounterOrder(order)) {
    throw new Error("Solo un pedido de mostrador abierto puede ser para llevar");
  }
  return { ...order, type: isTakeaway ? "TAKEAWAY" : "COUNTER", updatedAt: now };
}

export function validateGuests(guests: number): void {
  if (Number.isSafeInteger(guests) && guests >= 1 && guests <= maxGuests) return;
  throw new Error(`Los comensales deben ser de 1 a ${maxGuests}`);
}

type Numbered = Pick<OpenOrder, "orderNumber">;

/** The next one of the day that no open order has: that of the evening before may still wait for its food. */
export function nextOrderNumber(sameDay: readonly Numbered[], open: readonly Numbered[]): number {
  const taken = new Set(open.map(({ orderNumber }) => orderNumber));
  let next =
    1 + sameDay.reduce((highest, { orderNumber = 0 }) => Math.max(highest, orderNumber), 0);
  while (taken.has(next)) next++;
  return next;
}

/** "Mesa 4", or what a counter order is called. */
export const orderDisplayLabel = (
  order: Pick<OpenOrder, "orderNumber"> | null | undefined,
  label?: string,
): string => label || (order?.orderNumber ? `Orden ${order.orderNumber}` : "Pedido de mostrador");

/** Whether somebody may hand the account to another waiter: who answers for it, or a supervisor. */
export const canManageOrder = (
  role: UserRole,
  actingUserIds: readonly UserId[],
  order: Pick<OpenOrder, "waiterId">,
): boolean => isManagerRole(role) || actingUserIds.includes(order.waiterId);
