import { expect, test } from "vitest";
import {
  createPasswordHash,
  hashPassword,
  needsRehash,
  randomDigits,
  verifyPassword,
  verifyPasswordHash,
} from "./passwordHash";

const digits = "00112233445566778899aabbccddeeff";

test.each([
  [
    "a published vector",
    "password",
    "salt",
    4096,
    "c5e478d59288c841aa530db6845c4c8d962893a001ce4e11a4963873aa98134a",
  ],
  [
    "another one",
    "Password",
    "NaCl",
    80_000,
    "4ddcd8f60b98be21830cee5ef22701f9641a4418d04c0414aeff08876b34ab56",
  ],
  [
    "letters beyond ASCII, 600,000 rounds",
    "Señor Ñandú 9",
    `600000$${digits}`,
    undefined,
    "eb77723ab17100834627f2638bead8f655042c371951feb118a26a8d02fb6eed",
  ],
  [
    "a salt without a count",
    "1234",
    digits,
    undefined,
    "d722ea95af8abb45631ab78d40ddc19fab580bc4732cd0a9572ebba118e451c4",
  ],
  [
    "a waiter's PIN",
    "1234",
    `10000$${digits}`,
    undefined,
    "1aa1ae6421c9ba8a6fba59e71cd134cd51ccf81a9063d6991004831536c18ee7",
  ],
  [
    "a count of 4 digits is none",
    "1234",
    `9999$${digits}`,
    undefined,
    "4eba236cfa0b3725ca8820b834a87923fee9cbb800927cda2164bfb1be36b216",
  ],
  [
    "nor is one before capitals",
    "1234",
    `600000$${digits.toUpperCase()}`,
    undefined,
    "bf7cfe0d7273973933e127632b97a99515dbfb49fbb5ec02e68e9cc796b4a313",
  ],
])("hashes %s", async (_case, password, salt, iterations, expected) => {
  expect(await hashPassword(password, salt, iterations)).toBe(expected);
});

test.each([
  ["a password", undefined, /^600000\$[0-9a-f]{32}$/, false],
  ["a plaintext one of old", 100_000, /^[0-9a-f]{32}$/, true],
  ["a PIN", 10_000, /^10000\$[0-9a-f]{32}$/, true],
])("makes a hash for %s that verifies", async (_case, iterations, saltForm, isWeak) => {
  const made = await createPasswordHash("Clave-1", iterations);
  const again = await createPasswordHash("Clave-1", iterations);

  expect(made.passwordHash).toMatch(/^[0-9a-f]{64}$/);
  expect(made.salt).toMatch(saltForm);
  expect(again.salt).not.toBe(made.salt);
  expect(needsRehash(made.salt)).toBe(isWeak);
  expect(await verifyPassword("Clave-1", made)).toBe(true);
  expect(await verifyPassword("clave-1", made)).toBe(false);
});

const pinHash = "1aa1ae6421c9ba8a6fba59e71cd134cd51ccf81a9063d6991004831536c18ee7";
const pinSalt = `10000$${digits}`;

test.each([
  ["in capitals and with blanks around", "1234", ` ${pinHash.toUpperCase()} `, pinSalt, true],
  ["one digit short", "1234", pinHash.slice(1), pinSalt, false],
  ["missing", "1234", "", pinSalt, false],
  ["without its salt", "1234", pinHash, "", false],
  ["and nothing typed", "", pinHash, pinSalt, false],
  ["made with no rounds at all", "1234", pinHash, `00000$${digits}`, false],
])("a stored hash %s", async (_case, typed, hash, salt, fits) => {
  expect(await verifyPasswordHash(typed, hash, salt)).toBe(fits);
});

test("someone without a password on this device can't be guessed", async () => {
  expect(await verifyPassword("", {})).toBe(false);
  expect(await verifyPassword("undefined", {})).toBe(false);
});

test.each([
  [undefined, true],
  [`599999$${digits}`, true],
  [`600000$${digits}`, false],
  [`1000000$${digits}`, false],
  [`10000000$${digits}`, true],
])("the salt %s asks for a new hash: %s", (salt, expected) => {
  expect(needsRehash(salt)).toBe(expected);
});

test("random digits are digits, as many as asked for", () => {
  expect(randomDigits()).toMatch(/^\d{6}$/);
  expect(randomDigits(32)).toMatch(/^\d{32}$/);
});
