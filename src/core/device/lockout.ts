import { type LocalDatabase, localDb } from "#core/db/localDatabase";

const allowedFailures = 5;
const lockMs = 300_000;

interface LockoutState {
  /** Since the last lock. */
  readonly failures: number;
  /** In milliseconds since the epoch; 0 before any lock. */
  readonly lockedUntil: number;
}

/** Stands in for the database where that can't be read or written. */
const remembered = new WeakMap<LocalDatabase, Map<string, LockoutState>>();

/** What is locked: an action ("login", "void-code", "store-switch") for one person or store. */
export const lockoutKey = (scope: string, subject: string): string =>
  `${scope}:${subject.trim().toLowerCase()}`;

/** Why no further try is allowed now, or null. Ask before looking at what was typed. */
export async function checkLockout(
  key: string,
  now = Date.now(),
  database = localDb,
): Promise<string | null> {
  return lockMessage(await readState(key, database), now);
}

/** Counts a wrong try and says how many are left. The fifth locks for 5 minutes. */
export async function recordFailedAttempt(
  key: string,
  now = Date.now(),
  database = localDb,
): Promise<string> {
  const state = await readState(key, database);
  const locked = lockMessage(state, now);
  if (locked) return locked;

  const failures = (state?.failures ?? 0) + 1;
  if (failures >= allowedFailures) {
    const lock = { failures: 0, lockedUntil: now + lockMs };
    await writeState(key, lock, now, database);
    return waitMessage(lockMs);
  }
  await writeState(key, { failures, lockedUntil: state?.lockedUntil ?? 0 }, now, database);
  return `Dato incorrecto. Quedan ${allowedFailures - failures} intentos.`;
}

/** After a right one. */
export async function clearLockout(key: string, database = localDb): Promise<void> {
  remembered.get(database)?.delete(key);
  await database.appMeta.delete(storageKey(key)).catch(ignore);
}

/** No lock is longer than 5 minutes: where more seems to be left, the device's clock was set back. */
function lockMessage(state: LockoutState | undefined, now: number): string | null {
  const left = (state?.lockedUntil ?? 0) - now;
  return left > 0 && left <= lockMs ? waitMessage(left) : null;
}

function waitMessage(milliseconds: number): string {
  const minutes = Math.max(1, Math.ceil(milliseconds / 60_000));
  return `Demasiados intentos. Espere ${minutes} min antes de volver a intentar.`;
}

async function readState(key: string, database: LocalDatabase): Promise<LockoutState | undefined> {
  const entry = await database.appMeta.get(storageKey(key)).catch(ignore);
  return parseState(entry?.value) ?? remembered.get(database)?.get(key);
}

async function writeState(
  key: string,
  state: LockoutState,
  now: number,
  database: LocalDatabase,
): Promise<void> {
  const states = remembered.get(database) ?? new Map<string, LockoutState>();
  remembered.set(database, states.set(key, state));
  const updatedAt = new Date(now).toISOString();
  const entry = { key: storageKey(key), value: JSON.stringify(state), updatedAt };
  await database.appMeta.put(entry).catch(ignore);
}

const storageKey = (key: string) => `lockout:${key}`;

function parseState(text: string | undefined): LockoutState | undefined {
  try {
    const value: unknown = JSON.parse(text ?? "null");
    if (typeof value !== "object" || value === null) return undefined;
    const { failures, lockedUntil } = value as Record<string, unknown>;
    return typeof failures === "number" && typeof lockedUntil === "number"
      ? { failures, lockedUntil }
      : undefined;
  } catch {
    return undefined;
  }
}

const ignore = () => undefined;
