export const waiterPinLength = 4;

export const validateWaiterPin = (pin: string): string | null =>
  /^\d{4}$/.test(pin) ? null : "El PIN del mozo son 4 números.";

/** Wrong PINs typed on this device; times in milliseconds since the epoch. */
export interface WaiterLock {
  readonly fails: number;
  readonly lockedUntil: number;
}

export const initialWaiterLock: WaiterLock = { fails: 0, lockedUntil: 0 };

/** The fifth wrong PIN locks for a minute. */
export function nextWaiterLock(lock: WaiterLock, isRight: boolean, now: number): WaiterLock {
  if (isRight) return initialWaiterLock;
  if (lock.fails + 1 >= 5) return { fails: 0, lockedUntil: now + 60_000 };
  return { ...lock, fails: lock.fails + 1 };
}

export const waiterLockRemainingMs = ({ lockedUntil }: WaiterLock, now: number): number =>
  Math.max(0, lockedUntil - now);

/** What the staff form says of somebody who will take orders. */
export const waiterLoginHint =
  "El mozo entra con este correo y contraseña en la app de su teléfono; la primera vez necesita internet y tu aprobación.";

export const waiterDeviceModules = ["SALON"] as const;
