/*
 * Checks how dots join into a pattern and which dot a finger meets. Going from 1 to 9 takes in the
 * 5 between them, unless it was drawn before.
 */
import { expect, test } from "vitest";
import { extendPattern, patternDotAt } from "./patternRules";

test.each([
  [[1, 3], "123"],
  [[1, 9], "159"],
  [[1, 8], "18"],
  [[2, 5, 8, 2], "258"],
  [[5, 1, 9], "519"],
  [[4, 6], "456"],
])("drawing over %s gives %s", (dots, pattern) => {
  expect(dots.reduce(extendPattern, "")).toBe(pattern);
});

// In an area 300 wide a dot has a square of 100: 50, 50 is the centre of dot 1, and 100, 100 is
// the corner of four squares, too far from any centre.
test.each([
  [50, 50, 1],
  [250, 50, 3],
  [150, 250, 8],
  [100, 100, null],
  [-10, 50, null],
  [50, 310, null],
])("a finger at %i, %i meets %s", (x, y, dot) => {
  expect(patternDotAt(x, y, 300, 0.45)).toBe(dot);
});
