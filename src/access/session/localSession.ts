import { isAdminUser } from "#admin/staff/roleRules";
import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import type { IsoTime, TenantId, UserId } from "#core/db/records/ids";
import { readStored, removeStored, writeStored } from "#core/device/browserStorage";
import { secureHex, toHex } from "#core/secureRandom";
import { deviceStoreFor, mayWorkHereFor } from "../deviceState/deviceStore";

// Who is signed in on this device. The browser's storage holds a token, the database the session under the token's
// digest: whoever copies the database can't be anybody. The names are already saved on devices.
const tokenKey = "vendrix_session_token";
const legacyKeys = ["cirvanta_session_user_id", "cirvanta_session_started_at"];

/** From the sign-in on; working doesn't extend it. */
const sessionMs = 12 * 60 * 60 * 1000;

interface SessionRecord {
  readonly userId: UserId;
  readonly expiresAt: number;
  readonly sessionId?: string;
  readonly startedAt?: IsoTime;
  /** The user's own record names this session as the one in use. */
  readonly claimed?: true;
}

/** Signs a person in, and whoever was signed in out. */
export async function createLocalSession(
  userId: UserId,
  database: LocalDatabase = localDb,
  now = Date.now(),
): Promise<void> {
  await clearLocalSession(database);
  const token = secureHex(32);
  const startedAt = new Date(now).toISOString();
  const record = {
    userId,
    expiresAt: now + sessionMs,
    sessionId: secureHex(16),
    startedAt,
  } satisfies SessionRecord;
  const key = await sessionRecordKey(token);
  await database.appMeta.put({ key, value: JSON.stringify(record), updatedAt: startedAt });
  writeStored("localStorage", tokenKey, token);
}

/** Whether somebody may still be signed in: his session is yet to be read. */
export const hasStoredSession = (): boolean => readStored("localStorage", tokenKey) !== null;

export async function clearLocalSession(database: LocalDatabase = localDb): Promise<void> {
  await forgetToken(database, readStored("localStorage", tokenKey));
}

/** Who is signed in now, or null. A session that has ended is cleared away. */
export async function currentSessionUserId(
  database: LocalDatabase = localDb,
  now = Date.now(),
): Promise<UserId | null> {
  const token = readStored("localStorage", tokenKey);
  const record = await readRecord(database, token, now);
  if (!record) await forgetToken(database, token);
  return record?.userId ?? null;
}

/**
 * Is he still one of the staff who may work for the store here? Somebody can have removed or moved him, or this device,
 * from another one. Whoever has a shift open in his own store ends it there first.
 */
export async function worksForStore(
  userId: UserId,
  storeId: TenantId,
  database: LocalDatabase = localDb,
): Promise<boolean> {
  const user = await database.users.get(userId);
  if (!user || !storeId) return user !== undefined;
  const stores = await database.tenants.toArray();
  if (!mayWorkHereFor(user, storeId, stores)) return false;
  const deviceStoreId = deviceStoreFor(user, stores);
  if (isAdminUser(user) || !deviceStoreId || deviceStoreId === storeId) return true;
  const open = database.cashShifts.where({ status: "OPEN" });
  return (
    (await open.and((shift) => shift.tenantId === storeId && shift.cashierId === userId).count()) >
    0
  );
}

export interface LocalSessionInfo {
  readonly userId: UserId;
  readonly sessionId: string;
  readonly startedAt: IsoTime;
  readonly claimed: boolean;
}

/** What tells this session apart from the same person's session on another device. */
export async function readLocalSessionInfo(
  database: LocalDatabase = localDb,
  now = Date.now(),
): Promise<LocalSessionInfo | null> {
  const record = await readRecord(database, readStored("localStorage", tokenKey), now);
  if (!record?.sessionId || !record.startedAt) return null;
  const { userId, sessionId, startedAt, claimed = false } = record;
  return { userId, sessionId, startedAt, claimed };
}

export async function markSessionClaimed(database: LocalDatabase = localDb): Promise<void> {
  const token = readStored("localStorage", tokenKey);
  if (!token) return;
  const key = await sessionRecordKey(token);
  await database.transaction("rw", database.appMeta, async () => {
    const record = parseSessionRecord((await database.appMeta.get(key))?.value);
    if (!record) return;
    await database.appMeta.update(key, { value: JSON.stringify({ ...record, claimed: true }) });
  });
}

/** Somebody may have signed in since the token was read: his stays. */
async function forgetToken(database: LocalDatabase, token: string | null): Promise<void> {
  if (readStored("localStorage", tokenKey) === token) removeStored("localStorage", tokenKey);
  for (const key of legacyKeys) removeStored("localStorage", key);
  if (token) await database.appMeta.delete(await sessionRecordKey(token));
}

async function readRecord(
  database: LocalDatabase,
  token: string | null,
  now: number,
): Promise<SessionRecord | null> {
  if (!token) return null;
  const entry = await database.appMeta.get(await sessionRecordKey(token));
  const record = parseSessionRecord(entry?.value);
  return record && now < record.expiresAt ? record : null;
}

export function parseSessionRecord(text: string | undefined): SessionRecord | null {
  try {
    const stored = (JSON.parse(text ?? "null") ?? {}) as Partial<Record<string, unknown>>;
    const { userId, expiresAt, sessionId, startedAt, claimed } = stored;
    if (typeof userId !== "string" || typeof expiresAt !== "number") return null;
    return {
      userId,
      expiresAt,
      ...(typeof sessionId === "string" && { sessionId }),
      ...(typeof startedAt === "string" && { startedAt }),
      ...(claimed === true && { claimed }),
    };
  } catch {
    return null;
  }
}

export async function sessionRecordKey(token: string): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(token));
  return `session:${toHex(new Uint8Array(digest))}`;
}
