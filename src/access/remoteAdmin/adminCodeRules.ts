/** How somebody's tries with codes from his e-mail went on this device. Times are in milliseconds since the epoch. */
export interface AdminCodeState {
  /** Wrong ones since the last lock or success. */
  readonly failures: number;
  readonly lockedUntil: number | null;
  readonly lastSentAt: number | null;
}

export const codeLength = 6;
/** How long the backend trusts the device after a right code; the screen tells it. */
export const trustDays = 30;

const allowedFailures = 5;
const lockMs = 900_000;
const resendAfterMs = 60_000;

export const unusedAdminCode: AdminCodeState = { failures: 0, lockedUntil: null, lastSentAt: null };

/** What is left of something typed into the code's field. */
export const cleanCodeInput = (typed: string): string =>
  typed.replace(/\D/g, "").slice(0, codeLength);

export const isSixDigitCode = (code: string): boolean => /^\d{6}$/.test(code);

/** How long until another code may be asked for, in whole seconds. */
export const resendSecondsLeft = (lastSentAt: number | null, now: number): number =>
  lastSentAt === null ? 0 : Math.ceil(waitLeft(lastSentAt, resendAfterMs, now) / 1000);

/** Why no code is looked at now, or null. */
export function codeLockText({ lockedUntil }: AdminCodeState, now: number): string | null {
  const left = lockedUntil === null ? 0 : waitLeft(lockedUntil - lockMs, lockMs, now);
  if (left === 0) return null;
  return `Demasiados intentos. Espere ${Math.ceil(left / 60_000)} min para volver a intentar.`;
}

/** Where more than the whole wait seems to be left, the device's clock was set back: then there is none. */
function waitLeft(since: number, wait: number, now: number): number {
  const left = since + wait - now;
  return left > 0 && left <= wait ? left : 0;
}

export function afterWrongCode(state: AdminCodeState, now: number): AdminCodeState {
  const failures = (state.lockedUntil === null ? state.failures : 0) + 1;
  if (failures >= allowedFailures) return { ...state, failures: 0, lockedUntil: now + lockMs };
  return { ...state, failures, lockedUntil: null };
}

export function wrongCodeText(state: AdminCodeState, now: number): string {
  const left = allowedFailures - state.failures;
  const attempts = left === 1 ? "1 intento" : `${left} intentos`;
  return codeLockText(state, now) ?? `Código incorrecto o vencido. Le quedan ${attempts}.`;
}
