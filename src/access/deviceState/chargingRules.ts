import type { UserRole } from "#core/db/records/user";

type DeviceClass = "POS" | "WAITER" | null | undefined;
type FormFactor = "PHONE" | "TABLET" | "DESKTOP";

export const isWaiterClass = (deviceClass: DeviceClass): boolean => deviceClass === "WAITER";

/** A phone helps to run the business, but no cash drawer stands beside it. */
export const canChargeOnFormFactor = (formFactor: FormFactor): boolean => formFactor !== "PHONE";

/** Is the device a cash register of its business? */
export const isApprovedCaja = (status: string, deviceClass: DeviceClass): boolean =>
  !isWaiterClass(deviceClass) && status === "APPROVED";

/** Why this person can't charge on this device, or null. */
export function chargeBlockedReason(
  role: UserRole,
  deviceClass: DeviceClass,
  formFactor: FormFactor,
): string | null {
  if (role === "WAITER") return "El mozo no cobra: la cuenta se cobra en caja";
  if (isWaiterClass(deviceClass)) return "Equipo de mesero: la cuenta se cobra en una caja";
  return canChargeOnFormFactor(formFactor) ? null : "Cobrar se hace en tablet o PC";
}
