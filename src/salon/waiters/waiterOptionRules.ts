import { compareByName } from "#catalog/nameRules";
import type { UserId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";

/** Who can answer for an account: whoever is signed in, the waiters, and the people named besides. */
export function waiterOptions(
  currentUser: User,
  staff: readonly User[],
  extraIds: readonly UserId[] = [],
): User[] {
  const others = staff.filter(
    ({ id, role }) => id !== currentUser.id && (role === "WAITER" || extraIds.includes(id)),
  );
  return [currentUser, ...others].sort(compareByName);
}
