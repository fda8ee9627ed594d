/*
 * Picks, sorts and marks service orders for the tabs, the board and the counters. A tab stands for
 * a group of statuses; filterServiceOrders narrows the orders to that group, then by the search,
 * and sorts closed ones by closing time and the others by urgency. Badges and counts depend on the
 * time, which the caller passes in as now, so the same input gives the same answer.
 */
import { inTimeOrder } from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";
import type { ServiceOrder, ServiceStatus } from "#core/db/records/serviceOrder";
import { matchesPhone } from "#core/mobileRules";
import { searchText } from "#core/searchText";
import { isServiceOrderOverdue, isUnclaimedDue, promiseEnd } from "../orders/serviceDateRules";
import { describeServiceDevice } from "../orders/serviceOrderRules";
import type { ServiceSettings } from "../orders/serviceSettingsRules";
import {
  closedServiceStatuses,
  isClosedServiceStatus,
  isOpenServiceStatus,
  isReadyServiceStatus,
  openServiceStatuses,
  readyServiceStatuses,
  waitingServiceStatuses,
} from "../orders/serviceStatusRules";

export type ServiceOrderFilter = "ALL" | "WORKSHOP" | "PICKUP" | "CLOSED";

/** In the order of the tabs. */
export const serviceOrderFilterLabels: Readonly<Record<ServiceOrderFilter, string>> = {
  ALL: "Abiertas",
  WORKSHOP: "En taller",
  PICKUP: "Para recoger",
  CLOSED: "Cerradas",
};

/**
 * ALL means all that aren't closed, as its label says: a delivered order is found only under
 * CLOSED, even by a search.
 */
export const serviceFilterStatuses: Readonly<Record<ServiceOrderFilter, readonly ServiceStatus[]>> =
  {
    ALL: [...openServiceStatuses, ...readyServiceStatuses],
    WORKSHOP: openServiceStatuses,
    PICKUP: readyServiceStatuses,
    CLOSED: closedServiceStatuses,
  };

/** The columns of the board, and what somebody may choose by hand. */
export const serviceOrderBoardStatuses: readonly ServiceStatus[] = [
  "RECIBIDO",
  "EN_DIAGNOSTICO",
  "EN_REPARACION",
  "LISTO",
  "NO_REPARADO",
];

/**
 * Waiting orders have no column of their own and stand among those in repair. Other statuses come
 * back unchanged, also closed ones, for which the board has no column.
 */
export const boardColumnOfStatus = (status: ServiceStatus): ServiceStatus =>
  waitingServiceStatuses.includes(status) ? "EN_REPARACION" : status;

export function filterServiceOrders(
  orders: readonly ServiceOrder[],
  filter: ServiceOrderFilter,
  search: string,
): ServiceOrder[] {
  const statuses = serviceFilterStatuses[filter];
  // The filter makes a new array, so the sort, which works in place, leaves the caller's orders
  // alone.
  return orders
    .filter((order) => statuses.includes(order.status) && searchServiceOrder(order, search))
    .sort(filter === "CLOSED" ? byClosing : byUrgency);
}

function searchServiceOrder(order: ServiceOrder, search: string): boolean {
  // Both sides go through searchText before they are compared. A search that comes out empty
  // matches every order, while the phone is compared with the search as it was typed.
  const wanted = searchText(search);
  if (!wanted) return true;
  const { number, customerName, customerPhone, device } = order;
  const texts = [number, customerName, device.imei, describeServiceDevice(device)];
  return (
    texts.some((text) => searchText(text).includes(wanted)) || matchesPhone(customerPhone, search)
  );
}

/** The last closed first. */
const byClosing = (a: ServiceOrder, b: ServiceOrder): number =>
  inTimeOrder(b.closedAt ?? b.updatedAt, a.closedAt ?? a.updatedAt);

/** The urgent first, then by promise. */
const byUrgency = (a: ServiceOrder, b: ServiceOrder): number =>
  Number(b.urgent) - Number(a.urgent) ||
  inTimeOrder(promisedUntil(a), promisedUntil(b)) ||
  inTimeOrder(a.receivedAt, b.receivedAt);

/**
 * Orders without a promise sort behind every dated one. A bare date counts until the end of its
 * day, so a moment within that day comes before it.
 */
const promisedUntil = ({ promisedAt }: ServiceOrder): string =>
  promisedAt ? promiseEnd(promisedAt) : "9999";

export interface ServiceOrderBadge {
  readonly key: "URGENT" | "OVERDUE" | "UNCLAIMED";
  readonly label: string;
}

export function serviceOrderBadges(
  order: ServiceOrder,
  now: IsoTime,
  settings: ServiceSettings,
): ServiceOrderBadge[] {
  // The order here is the order in which badges appear. An order can carry several at once, and
  // isDue is taken off before they are returned.
  const badges: (ServiceOrderBadge & { readonly isDue: boolean })[] = [
    {
      key: "URGENT",
      label: "Urgente",
      isDue: order.urgent && !isClosedServiceStatus(order.status),
    },
    { key: "OVERDUE", label: "Atrasada", isDue: isServiceOrderOverdue(order, now) },
    { key: "UNCLAIMED", label: "Sin recoger", isDue: isUnclaimedDue(order, now, settings) },
  ];
  return badges.filter(({ isDue }) => isDue).map(({ key, label }) => ({ key, label }));
}

export const countServiceOrders = (orders: readonly ServiceOrder[], now: IsoTime) => ({
  workshop: orders.filter(({ status }) => isOpenServiceStatus(status)).length,
  pickup: orders.filter(({ status }) => isReadyServiceStatus(status)).length,
  overdue: orders.filter((order) => isServiceOrderOverdue(order, now)).length,
});

/** What waits for somebody: ready devices and broken promises. */
export function serviceBadgeCount(orders: readonly ServiceOrder[], now: IsoTime): number {
  // Urgency adds nothing here: an urgent order counts only once it is ready or overdue.
  const { pickup, overdue } = countServiceOrders(orders, now);
  return pickup + overdue;
}
