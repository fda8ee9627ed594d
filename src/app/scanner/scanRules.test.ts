/*
 * Tests the scanning rules with plain values, without camera or timers. The helper below carries
 * the seen code from frame to frame, as the live scanner does, so a case is a list of timed frames
 * and the readings expected from it.
 */
import { expect, test } from "vitest";
import { closesScanner, codeFromBefore, doneLabel, lookAtFrame, type SeenCode } from "./scanRules";

/** What is reported for frames taken at these times. */
function reports(
  frames: readonly [at: number, code: string | null][],
  last: SeenCode | null = null,
): string[] {
  return frames.flatMap(([at, code]) => {
    const { seen, isNew } = lookAtFrame(last, code, at);
    last = seen;
    return isNew && code ? [`${code}@${at}`] : [];
  });
}

// The gap is measured from the reading that was reported, not from the last sighting. Lost at 150
// and back at 600 gives 600 - 0 < 700, so nothing is new; back at exactly 700 is no longer below
// the limit and counts again.
test.each<[string, [number, string | null][], string[]]>([
  [
    "held for seconds: once",
    [
      [0, "pan"],
      [900, "pan"],
      [5000, "pan"],
    ],
    ["pan@0"],
  ],
  [
    "lost for a moment: once",
    [
      [0, "pan"],
      [150, null],
      [600, "pan"],
      [1500, "pan"],
    ],
    ["pan@0"],
  ],
  [
    "taken away and shown again: twice",
    [
      [0, "pan"],
      [500, null],
      [700, "pan"],
    ],
    ["pan@0", "pan@700"],
  ],
  [
    "another product: at once",
    [
      [0, "pan"],
      [150, "leche"],
      [300, "pan"],
    ],
    ["pan@0", "leche@150", "pan@300"],
  ],
])("%s", (_case, frames, expected) => {
  expect(reports(frames)).toEqual(expected);
});

// Here the limit is 2000 ms and each sighting renews the time. From 5000 to 6900 is 1900, still
// the same article; from 6900 to 9000 is 2100, so it is read.
test("an article that the camera opens over is read again only after it has left", () => {
  const frames: [number, string | null][] = [
    [0, null], // not sharp yet
    [1500, "pan"],
    [5000, "pan"],
    [5150, null], // blurred by a hand
    [6900, "pan"],
    [7000, null],
    [9000, "pan"],
  ];
  expect(reports(frames, codeFromBefore("pan", 0))).toEqual(["pan@9000"]);
  expect(reports([[100, "leche"]], codeFromBefore("pan", 0))).toEqual(["leche@100"]);
});

test.each([
  [{ ok: true, message: "" }, "SINGLE", true],
  [{ ok: false, message: "" }, "SINGLE", false],
  [{ ok: true, message: "" }, "CONTINUOUS", false],
  [{ ok: false, message: "", close: true }, "CONTINUOUS", true],
] as const)("%o in mode %s closes the scanner: %s", (result, mode, closes) => {
  expect(closesScanner(result, mode)).toBe(closes);
});

test("the button counts the readings", () => {
  expect([0, 1, 3].map(doneLabel)).toEqual(["Listo", "Listo (1 lectura)", "Listo (3 lecturas)"]);
});
