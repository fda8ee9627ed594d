import { expect, test } from "vitest";
import { barPercent, chartTicks, smoothPath } from "./chartRules";

test.each([
  ["nothing has no bar", 0, 100, 0],
  ["a little is still seen", 1, 100, 6],
  ["the rest in proportion", 50, 100, 50],
  ["no bar leaves the chart", 120, 100, 100],
  ["nothing at all", 0, 0, 0],
])("bars: %s", (_case, value, longest, expected) => {
  expect(barPercent(value, longest, 6)).toBe(expected);
});

test.each([
  [0, [0]],
  [4, [0, 1, 2, 3, 4]],
  [437.2, [0, 200, 400, 600]],
  [9000, [0, 2500, 5000, 7500, 10000]],
])("the lines behind a chart reach %d", (highest, expected) => {
  expect(chartTicks(highest)).toEqual(expected);
});

test("the line between two days stays between their values", () => {
  const path = smoothPath([0, 10, 100, 0, 0].map((y, x) => ({ x, y })));
  const heights = [...path.matchAll(/,(-?[\d.e-]+)/g)].map(([, y]) => Number(y));
  expect(Math.min(...heights)).toBe(0);
  expect(Math.max(...heights)).toBe(100);
});
