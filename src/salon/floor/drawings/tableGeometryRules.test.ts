/*
 * Checks the size tableGeometry gives a table and where its chairs stand, for several shapes and
 * for chairs placed by hand.
 */
import { expect, test } from "vitest";
import { tableGeometry } from "./tableGeometryRules";

// The numbers are the width and height of the body and the count of chairs. Those on a bench
// aren't chairs, so 5 seats give 2.
test.each([
  ["two chairs face each other at a round table", { shape: "ROUND", seats: 2 }, 50, 50, 2],
  ["a round table stops growing", { shape: "ROUND", seats: 20 }, 100, 100, 20],
  ["a square one with one chair too many", { shape: "SQUARE", seats: 5 }, 44, 44, 5],
  ["three face three", { shape: "RECT", seats: 6 }, 66, 40, 6],
  ["a bar has one side", { shape: "BAR", seats: 6 }, 120, 20, 6],
  ["half of them sit on the bench", { shape: "BENCH", seats: 5 }, 66, 36, 2],
] as const)("%s", (_case, table, width, height, chairs) => {
  const geometry = tableGeometry(table);
  expect(geometry.body).toEqual({ x: 14, y: 14, width, height });
  expect(geometry.chairs).toHaveLength(chairs);
  const [middleX, middleY] = [14 + width / 2, 14 + height / 2];
  for (const { x, y } of geometry.chairs) {
    const [dx, dy] = [Math.abs(x - middleX), Math.abs(y - middleY)];
    // A round table is measured from its circle. For the others the larger value counts, since it
    // belongs to the side the chair stands outside of.
    const distance = geometry.isRound
      ? Math.hypot(dx, dy) - width / 2
      : Math.max(dx - width / 2, dy - height / 2);
    // The gap of 4 and half the depth of a chair, 4.5.
    expect(distance).toBeCloseTo(8.5);
    // The closest a chair's middle comes to the edge of the drawing is 14 - 8.5 = 5.5.
    expect(Math.min(x, y, geometry.width - x, geometry.height - y)).toBeGreaterThan(4);
  }
});

test("chairs stand where they were put", () => {
  const seatsBySide = { top: 1, bottom: 0, left: 0, right: 2 };
  const { chairs } = tableGeometry({ shape: "RECT", seats: 3, seatsBySide });
  // The two chairs at the right make the body 44 high, and its width stays at 60. They stand at 14
  // + 11 and 14 + 33.
  expect(chairs).toEqual([
    { x: 44, y: 5.5, angle: 0 },
    { x: 82.5, y: 25, angle: 90 },
    { x: 82.5, y: 47, angle: 90 },
  ]);
});
