import {
  initialWaiterLock,
  nextWaiterLock,
  validateWaiterPin,
  waiterLockRemainingMs,
} from "#access/deviceState/waiterPinRules";
import { findWaiterByPin } from "#access/deviceState/waiterPins";
import { type Answer, failed } from "#core/answer";
import type { User } from "#core/db/records/user";

/** Wrong PINs count for the device, whoever types them and however often the salon is opened anew. */
let lock = initialWaiterLock;

/** Whose PIN it is. While the device is locked nothing is looked up. */
export async function identifyWaiter(
  pin: string,
  waiters: readonly User[],
  clock: () => number = Date.now,
): Promise<Answer<User>> {
  const remainingMs = waiterLockRemainingMs(lock, clock());
  if (remainingMs > 0) {
    return failed(`Demasiados intentos. Espere ${Math.ceil(remainingMs / 1000)} segundos.`);
  }
  const problem = validateWaiterPin(pin);
  if (problem) return failed(problem);
  const waiter = await findWaiterByPin(pin, waiters);
  lock = nextWaiterLock(lock, waiter !== null, clock());
  return waiter ? { ok: true, value: waiter } : failed("PIN incorrecto.");
}
