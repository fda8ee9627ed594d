import { secureHex } from "#core/secureRandom";

/** How long one code is shown. */
export const voidCodeStepMs = 300_000;

/** 40 hexadecimal digits, from which every device of the business works out the same codes. */
export const newVoidCodeSecret = (): string => secureHex(20);

export const voidCodeStep = (now = Date.now()): number => Math.floor(now / voidCodeStepMs);

export const voidCodeSecondsLeft = (now = Date.now()): number =>
  Math.max(1, Math.ceil((voidCodeStepMs - (now % voidCodeStepMs)) / 1000));

export const currentVoidCode = (secretHex: string, now = Date.now()): Promise<string> =>
  voidCode(secretHex, voidCodeStep(now));

/** The one-time password of RFC 4226, with 4 digits. */
export async function voidCode(secretHex: string, step: number): Promise<string> {
  const message = new DataView(new ArrayBuffer(8));
  message.setUint32(4, step); // wraps at 2^32
  const hash = { name: "HMAC", hash: "SHA-1" };
  const { subtle } = globalThis.crypto;
  const key = await subtle.importKey("raw", bytesOf(secretHex), hash, false, ["sign"]);
  const digest = new DataView(await subtle.sign("HMAC", key, message));

  const offset = digest.getUint8(19) & 0x0f;
  const value = digest.getUint32(offset) & 0x7fffffff;
  return String(value % 10_000).padStart(4, "0");
}

/**
 * The step whose code was typed: this one or the one before, for someone may have read it out at the last moment. Null
 * when it is neither.
 */
export async function checkVoidCode(
  secretHex: string,
  typed: string,
  now = Date.now(),
): Promise<number | null> {
  const code = typed.trim();
  if (!/^[0-9]{4}$/.test(code)) return null;
  const step = voidCodeStep(now);
  if (code === (await voidCode(secretHex, step))) return step;
  return code === (await voidCode(secretHex, step - 1)) ? step - 1 : null;
}

const bytesOf = (hex: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(hex.trim().match(/../g) ?? [], (pair) => Number.parseInt(pair, 16));
