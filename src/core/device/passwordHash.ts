import type { User } from "#core/db/records/user";
import { secureHex, secureRandomBytes, toHex } from "../secureRandom";

export const passwordIterations = 600_000;
/** What a salt that names no count was made with. */
export const legacyIterations = 100_000;
/** A PIN has 4 digits, and every waiter's is tried in turn. */
export const waiterPinIterations = 10_000;

export interface PasswordHash {
  /** 64 hexadecimal digits. */
  readonly passwordHash: string;
  readonly salt: string;
}

export async function createPasswordHash(
  password: string,
  iterations = passwordIterations,
): Promise<PasswordHash> {
  const randomPart = secureHex(16);
  const salt = iterations === legacyIterations ? randomPart : `${iterations}$${randomPart}`;
  return { passwordHash: await hashPassword(password, salt, iterations), salt };
}

/** PBKDF2 with SHA-256. The whole text of the salt counts, its iteration count included. */
export async function hashPassword(
  password: string,
  salt: string,
  iterations = iterationsOf(salt),
): Promise<string> {
  const text = new TextEncoder();
  const { subtle } = globalThis.crypto;
  const key = await subtle.importKey("raw", text.encode(password), "PBKDF2", false, ["deriveBits"]);
  const recipe = { name: "PBKDF2", hash: "SHA-256", salt: text.encode(salt), iterations };
  return toHex(new Uint8Array(await subtle.deriveBits(recipe, key, 256)));
}

/** Is it this person's password? Someone without a hash on this device has none that fits. */
export async function verifyPassword(
  password: string,
  user: Pick<User, "passwordHash" | "salt">,
): Promise<boolean> {
  return verifyPasswordHash(password, user.passwordHash ?? "", user.salt ?? "");
}

export async function verifyPasswordHash(
  password: string,
  hash: string,
  salt: string,
): Promise<boolean> {
  const expected = hash.trim().toLowerCase();
  if (!password || !salt || !/^[0-9a-f]{64}$/.test(expected)) return false;
  try {
    return equalsInConstantTime(await hashPassword(password, salt), expected);
  } catch {
    return false;
  }
}

/** Was the hash made with less work than today's? Then the next sign-in makes a new one. */
export const needsRehash = (salt: string | undefined): boolean =>
  iterationsOf(salt) < passwordIterations;

export const randomDigits = (count = 6): string =>
  Array.from(secureRandomBytes(count), (byte) => byte % 10).join("");

export function iterationsOf(salt: string | undefined): number {
  const count = /^(\d{5,7})\$[0-9a-f]+$/.exec(salt ?? "")?.[1];
  return count === undefined ? legacyIterations : Number(count);
}

function equalsInConstantTime(a: string, b: string): boolean {
  if (a.length !== b.length) return false;
  let difference = 0;
  for (let index = 0; index < a.length; index++) {
    difference |= a.charCodeAt(index) ^ b.charCodeAt(index);
  }
  return difference === 0;
}
