import {
  addDays,
  displayDate,
  hasDayForm,
  limaDate,
  limaDaysBetween,
  limaMidnight,
} from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";
import type { ServiceOrder } from "#core/db/records/serviceOrder";
import type { ServiceSettings } from "./serviceSettingsRules";
import { isOpenServiceStatus, isReadyServiceStatus } from "./serviceStatusRules";

// All days are those of Lima.

/** The last day of a warranty that begins now. */
export const warrantyEndDate = (
  deliveredAt: IsoTime,
  warrantyDays: number | undefined,
): string | undefined =>
  warrantyDays && warrantyDays > 0 ? addDays(limaDate(deliveredAt), warrantyDays) : undefined;

/** The days of warranty that an order gives as it stands: a device that wasn't repaired has none. */
export function givenWarrantyDays({
  status,
  warrantyDays,
  warrantyUntil,
}: Pick<ServiceOrder, "status" | "warrantyDays" | "warrantyUntil">): number | undefined {
  const isUnrepaired = status === "NO_REPARADO" || (status === "ENTREGADO" && !warrantyUntil);
  return isUnrepaired ? undefined : warrantyDays;
}

/** A repair under warranty gives none of its own: that of the first one goes on. */
export const noWarrantyText = (originNumber: string | null): string =>
  originNumber ? `Sigue la de la orden ${originNumber}` : "Sin garantía";

/** The closed order in its owner's hands. Nobody needs the code of the device any more. */
export function deliveredOrder(
  before: ServiceOrder,
  closed: ServiceOrder,
  now: IsoTime,
): ServiceOrder {
  const { unlock: _forgotten, warrantyUntil: _earlier, ...rest } = closed;
  const warrantyUntil = warrantyEndDate(now, givenWarrantyDays(before));
  return { ...rest, deliveredAt: now, ...(warrantyUntil && { warrantyUntil }) };
}

type Warranted = Pick<ServiceOrder, "status" | "warrantyUntil">;

export const isWarrantyActive = ({ status, warrantyUntil }: Warranted, now: IsoTime): boolean =>
  status === "ENTREGADO" && warrantyUntil !== undefined && limaDate(now) <= warrantyUntil;

/** The moment at which a promise is broken: a day lasts until its midnight. */
export const promiseEnd = (promisedAt: string): IsoTime =>
  hasDayForm(promisedAt) ? limaMidnight(addDays(promisedAt, 1)) : promisedAt;

export const isPromiseOver = (promisedAt: string, now: IsoTime): boolean =>
  Date.parse(now) >= Date.parse(promiseEnd(promisedAt));

/** What the customer was told, wherever it is shown. */
export const promiseText = (promisedAt: string): string => displayDate(limaDate(promisedAt));

/** The promise has passed, and the device is still in the workshop. */
export function isServiceOrderOverdue(
  { status, promisedAt }: Pick<ServiceOrder, "status" | "promisedAt">,
  now: IsoTime,
): boolean {
  return !!promisedAt && isOpenServiceStatus(status) && isPromiseOver(promisedAt, now);
}

type Readiness = Pick<ServiceOrder, "status" | "readyAt">;

/** For how many days it has waited for its owner; null while it doesn't. */
export const daysReady = ({ status, readyAt }: Readiness, now: IsoTime): number | null =>
  readyAt && isReadyServiceStatus(status) ? Math.max(0, limaDaysBetween(readyAt, now)) : null;

export const isUnclaimedDue = (
  order: Readiness,
  now: IsoTime,
  { unclaimedDays }: ServiceSettings,
): boolean => (daysReady(order, now) ?? -1) >= unclaimedDays;

export const isAbandonDue = (
  order: Readiness,
  now: IsoTime,
  { abandonDays }: ServiceSettings,
): boolean => (daysReady(order, now) ?? -1) >= abandonDays;
