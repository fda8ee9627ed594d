import type { LocalDatabase } from "#core/db/localDatabase";
import type { User } from "#core/db/records/user";

/** Everybody on this device with the address, the oldest record first: one person can work for several businesses. */
export async function findPeople(db: LocalDatabase, email: string): Promise<User[]> {
  const wanted = email.trim().toLowerCase();
  if (!wanted) return [];
  const found = await db.users.filter((user) => user.email?.toLowerCase() === wanted).toArray();
  return found.sort((a, b) => (ageKey(a) < ageKey(b) ? -1 : 1));
}

/** Very old records may lack their time of creation. */
const ageKey = (user: Partial<User>): string => user.createdAt ?? "";
