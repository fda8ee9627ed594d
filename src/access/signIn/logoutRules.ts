/*
 * Decides whether a person may sign out, from the sale in progress, the current shift and his
 * role; the first rule that matches gives the answer.
 */
import { isAdminUser } from "#admin/staff/roleRules";
import type { CashShift } from "#core/db/records/cashShift";
import type { User } from "#core/db/records/user";

export type LogoutDecision =
  | { readonly canLogout: true }
  | { readonly canLogout: false; readonly reason: "ACTIVE_SALE" | "OPEN_SHIFT" };

/** Nobody leaves a ticket or his own open drawer behind. */
export function checkLogoutAllowed(
  hasActiveSale: boolean,
  currentShift: Pick<CashShift, "status" | "cashierId"> | null,
  currentUser: Pick<User, "id" | "role"> | null,
): LogoutDecision {
  if (hasActiveSale) return { canLogout: false, reason: "ACTIVE_SALE" };
  if (currentShift?.status !== "OPEN") return { canLogout: true };
  // An open shift holds back also a cashier who didn't open it: an administrator alone may leave
  // one, and not when it is his own.
  const isSomebodyElses = currentShift.cashierId !== currentUser?.id;
  return isAdminUser(currentUser) && isSomebodyElses
    ? { canLogout: true }
    : { canLogout: false, reason: "OPEN_SHIFT" };
}
