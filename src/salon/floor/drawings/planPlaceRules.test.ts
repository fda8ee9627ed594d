/*
 * Checks which region of a plan is drawn, for upright pieces and for a turned one.
 */
import { expect, test } from "vitest";
import { usedRegion } from "./planPlaceRules";

/**
 * Covers 6 to 8 across and 4 to 6 down, so with a unit of room the region runs from 5 to 9 and
 * from 3 to 7.
 */
const table = { x: 6, y: 4, w: 2, h: 2, rotation: 0 };

test("the drawn part of a plan holds every piece with room around it", () => {
  expect(usedRegion([table])).toEqual({ x: 5, y: 3, w: 4, h: 4 });
  expect(usedRegion([table, { ...table, x: 0, y: 0 }])).toEqual({ x: 0, y: 0, w: 9, h: 7 });
});

test("a wall that was turned at the edge isn't cut off", () => {
  // Turned, the wall covers 2.75 to 3.25 across and -2.75 to 3.25 down. Above 0 no further room is
  // added.
  const { x, y, w, h } = usedRegion([{ x: 0, y: 0, w: 6, h: 0.5, rotation: 90 }]);
  expect([x, y, w, h].map((value) => Math.round(value * 100) / 100)).toEqual([1.75, -2.75, 2.5, 7]);
});
