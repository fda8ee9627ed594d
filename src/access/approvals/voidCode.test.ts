/*
 * Checks the void codes against known values: the cut of a one-time password to its last 4 digits,
 * the steps whose code is accepted, the seconds a code still lasts and the form of a new secret.
 * The cases of `checkVoidCode` take their codes from the published list, so both tests rest on the
 * same secret.
 */
import { expect, test } from "vitest";
import {
  checkVoidCode,
  currentVoidCode,
  newVoidCodeSecret,
  voidCode,
  voidCodeSecondsLeft,
} from "./voidCode";

// The secret and the values of RFC 4226, appendix D.
const secret = "3132333435363738393031323334353637383930";
/**
 * The index is the step, from 0 to 9. These are the values before the cut: step 7 gives 82162583,
 * hence the code 2583.
 */
const published = [
  1284755224, 1094287082, 137359152, 1726969429, 1640338314, 868254676, 1918287922, 82162583,
  673399871, 645520489,
];

test("codes are the published one-time passwords, cut to 4 digits", async () => {
  const codes = await Promise.all(published.map((_value, step) => voidCode(secret, step)));
  expect(codes).toEqual(published.map((value) => String(value).slice(-4)));
  // 645520489 ends in 0489: the leading zero must survive, since codes are compared as text.
  expect(codes.at(-1)).toBe("0489");
  // Blanks around the secret don't count, and step 2^32 wraps to 0 in the 32 bits that are
  // written.
  expect(await voidCode(` ${secret} `, 2 ** 32)).toBe(codes[0]);
});

const step = 300_000;
/**
 * One millisecond into step 7, so 2583 is the code of now and 7922, from step 6, is the last older
 * one that passes.
 */
const now = 7 * step + 1;

test.each([
  ["of this step", "2583", 7],
  ["with blanks around", " 2583 ", 7],
  ["of the step before", "7922", 6],
  ["of two steps back", "4676", null],
  ["of the next step", "9871", null],
  ["one digit short", "258", null],
  ["one digit more", "25830", null],
  ["with a letter", "25B3", null],
  ["in other digits", "٢٥٨٣", null],
])("a code %s", async (_case, typed, itsStep) => {
  expect(await checkVoidCode(secret, typed, now)).toBe(itsStep);
});

test.each([
  [0, 300],
  [1, 300],
  [step - 1000, 1],
  [step - 1, 1],
])("%i ms into a step the code lasts %i s more", (at, seconds) => {
  // Rounded up: with 1 ms left it still says 1, never 0.
  expect(voidCodeSecondsLeft(step + at)).toBe(seconds);
});

test("every business gets a secret of its own", async () => {
  const made = newVoidCodeSecret();
  expect(made).toMatch(/^[0-9a-f]{40}$/);
  expect(newVoidCodeSecret()).not.toBe(made);
  expect(await currentVoidCode(made)).toMatch(/^\d{4}$/);
});
