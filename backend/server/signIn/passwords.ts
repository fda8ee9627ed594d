import { pbkdf2, randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";
import { promisify } from "node:util";

const cost: ScryptOptions = { N: 2 ** 15, r: 8, p: 1, maxmem: 64 * 2 ** 20 };
const derive = promisify<string, string, number, ScryptOptions, Buffer>(scrypt);
const deriveLocal = promisify(pbkdf2);

/** The hash of an account's password: "scrypt$salt$hash". */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16).toString("hex");
  return `scrypt$${salt}$${(await derive(password, salt, 32, cost)).toString("hex")}`;
}

/** Takes as long for an account that doesn't exist, so that nobody can find out who has one. */
export async function verifyPassword(password: string, stored: string | null): Promise<boolean> {
  const [, salt = "", hash = ""] = (stored ?? "").split("$");
  const derived = await derive(password, salt, 32, cost);
  const expected = Buffer.from(hash, "hex");
  return expected.length === derived.length && timingSafeEqual(expected, derived);
}

/**
 * Checks the password of a cashier, baker or waiter, whose hash the tills make and share. The salt
 * counts whole; the number before its "$" tells the iterations.
 */
export async function verifyStaffPassword(
  password: string,
  user: { readonly passwordHash?: unknown; readonly salt?: unknown },
): Promise<boolean> {
  const { passwordHash, salt } = user;
  if (typeof passwordHash !== "string" || typeof salt !== "string" || salt === "") return false;
  if (password === "" || !/^[0-9a-f]{64}$/i.test(passwordHash.trim())) return false;
  const iterations = Number(/^(\d{5,7})\$[0-9a-f]+$/.exec(salt)?.[1] ?? 100_000);
  if (iterations < 1 || iterations > maxIterations) return false;
  const derived = await deriveLocal(password, salt, iterations, 32, "sha256");
  return timingSafeEqual(Buffer.from(passwordHash.trim(), "hex"), derived);
}

/** What the tills use. Whoever writes a record doesn't choose how long the server works on it. */
const maxIterations = 600_000;
