import { expect, test } from "vitest";
import { createScanBuffer } from "./scanBuffer";

/** Types the keys, each after its pause in milliseconds, and gives the codes that came out. */
function type(...keys: readonly (readonly [key: string, pause: number])[]): string[] {
  const buffer = createScanBuffer();
  let time = 1000;
  return keys.flatMap(([key, pause]) => {
    time += pause;
    return buffer.handleKey(key, time) ?? [];
  });
}

const keys = (text: string, pause = 10) => [...text].map((key) => [key, pause] as const);

test.each([
  ["a fast burst", [...keys("7751"), ["Enter", 10] as const], ["7751"]],
  ["too short a code", [...keys("775"), ["Enter", 10] as const], []],
  ["a person typing", [...keys("1234", 200), ["Enter", 200] as const], []],
  ["Enter at the limit", [...keys("7751"), ["Enter", 60] as const], ["7751"]],
  ["Enter after it", [...keys("7751"), ["Enter", 61] as const, ["Enter", 1] as const], []],
  [
    "a pause begins anew",
    [...keys("12"), ["3", 100] as const, ...keys("456\n").slice(0, 3), ["Enter", 5] as const],
    ["3456"],
  ],
  [
    "Shift within a burst",
    [
      ...keys("77"),
      ["Shift", 50] as const,
      ["A", 50] as const,
      ...keys("1"),
      ["Enter", 5] as const,
    ],
    ["77A1"],
  ],
  [
    "two codes in a row",
    [...keys("1111"), ["Enter", 5] as const, ...keys("2222"), ["Enter", 5] as const],
    ["1111", "2222"],
  ],
])("tells a reader from a person: %s", (_case, typed, codes) => {
  expect(type(...typed)).toEqual(codes);
});
