import {
  initialWaiterLock,
  nextWaiterLock,
  validateWaiterPin,
  type WaiterLock,
  waiterLockRemainingMs,
} from "#access/deviceState/waiterPinRules";
import { findWaiterByPin } from "#access/deviceState/waiterPins";
import { type Answer, failed } from "#core/answer";
import type { User } from "#core/db/records/user";
import { readStoredJson, writeStored } from "#core/device/browserStorage";
import { syncManager } from "#core/sync/syncManager";

/** Wrong PINs count for the device, whoever types them and however often the application is opened anew. */
let lock: WaiterLock | undefined;
const lockKey = "zelto.salon.waiterLock";

/** Whose PIN it is. While the device is locked nothing is looked up. */
export async function identifyWaiter(
  pin: string,
  loadStaff: () => Promise<readonly User[]>,
  lookForNews = () => syncManager.lookForNews(5_000),
  clock: () => number = Date.now,
): Promise<Answer<User>> {
  lock ??= readLock(clock());
  const remainingMs = waiterLockRemainingMs(lock, clock());
  if (remainingMs > 0) {
    return failed(`Demasiados intentos. Espere ${Math.ceil(remainingMs / 1000)} segundos.`);
  }
  const problem = validateWaiterPin(pin);
  if (problem) return failed(problem);
  let waiter = await findWaiterByPin(pin, await loadStaff());
  if (!waiter) {
    await lookForNews(); // he may have got it a moment ago
    waiter = await findWaiterByPin(pin, await loadStaff());
  }
  lock = nextWaiterLock(lock, waiter !== null, clock());
  writeStored("localStorage", lockKey, JSON.stringify(lock));
  return waiter ? { ok: true, value: waiter } : failed("PIN incorrecto.");
}

/** No lock is longer than a minute: where more seems to be left, the device's clock was set back. */
function readLock(now: number): WaiterLock {
  const { fails, lockedUntil } = (readStoredJson(lockKey) ?? {}) as Partial<WaiterLock>;
  return {
    fails: typeof fails === "number" ? fails : initialWaiterLock.fails,
    lockedUntil:
      typeof lockedUntil === "number" && lockedUntil <= now + 60_000
        ? lockedUntil
        : initialWaiterLock.lockedUntil,
  };
}
