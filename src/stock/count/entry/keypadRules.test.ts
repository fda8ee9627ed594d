/*
 * Pins the keypad's edges: a leading zero is replaced, a second point, surplus decimals and a
 * thirteenth character are ignored, and erasing nothing stays empty.
 */
import { expect, test } from "vitest";
import { eraseKey, nextKeypadText } from "./keypadRules";

test.each([
  ["", "5", 0, "5"],
  ["0", "5", 0, "5"],
  ["1", "5", 0, "15"],
  ["", ".", 2, "0."],
  ["1.", ".", 2, "1."],
  ["1", ".", 0, "1"],
  ["1.25", "5", 2, "1.25"],
  ["123456789012", "3", 0, "123456789012"],
  ["12", eraseKey, 0, "1"],
  ["", eraseKey, 0, ""],
])("%j and the key %s with %i decimals give %j", (text, key, decimals, next) => {
  expect(nextKeypadText(text, key, decimals)).toBe(next);
});
