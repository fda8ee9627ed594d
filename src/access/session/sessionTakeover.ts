import { isAdminUser } from "#admin/staff/roleRules";
import { SignInUserService } from "#admin/staff/signInUserService";
import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { User } from "#core/db/records/user";
import { readStored, writeStored } from "#core/device/browserStorage";
import { markSessionClaimed, readLocalSessionInfo } from "./localSession";
import { sessionClaimDecision } from "./sessionClaimRules";

export type ActiveSession = NonNullable<User["activeSession"]>;

const dismissedKey = "vendrix_session_takeover_dismissed"; // already saved on devices

/**
 * Somebody works on one device at a time: the sign-in is noted in his record, which his other devices receive. Answers
 * the session that took this one over, or null. `onClaimed`: the record must travel soon.
 */
export async function claimOrFindTakeover(
  { id, role }: Pick<User, "id" | "role">,
  deviceName: string,
  onClaimed: () => void,
  db: LocalDatabase = localDb,
): Promise<ActiveSession | null> {
  if (isAdminUser({ role })) return null;
  const local = await readLocalSessionInfo(db);
  if (local?.userId !== id) return null;

  const users = new SignInUserService(db);
  const activeSession = (await users.getUserById(id))?.activeSession ?? null;
  const dismissedId = readStored("sessionStorage", dismissedKey);
  const decision = sessionClaimDecision(activeSession, local, dismissedId);
  if (decision === "CLAIM") {
    const { sessionId, startedAt } = local;
    const claim = { id: sessionId, startedAt, deviceName: deviceName.trim() || "Otro equipo" };
    await users.claimSession(id, claim);
    await markSessionClaimed(db);
    onClaimed();
  }
  return decision === "TAKEN_OVER" ? activeSession : null;
}

/** The person stays here too, and isn't asked about that other session again. */
export const dismissTakeover = ({ id }: ActiveSession): void =>
  writeStored("sessionStorage", dismissedKey, id);
