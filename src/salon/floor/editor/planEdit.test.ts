/*
 * Checks the plan editor at two levels. The first tests call the pure rules on one table with
 * fixed geometry: stretching, labels and chairs. The later ones run the edit service on a test
 * database, set up afresh before each test, to see that changes started together build on one
 * another and that pieces get free places.
 */
import { beforeEach, expect, test } from "vitest";
import { salonScope, testTable } from "../../../../testing/salonRecords";
import { openTestDatabase } from "../../../../testing/testDatabase";
import { movePiece } from "../floorPlanRules";
import { SalonFloorService } from "../salonFloorService";
import { type Corner, changedTable, reshaped, stretched, withMoreSeatsAt } from "./planEditRules";
import { PlanEditService } from "./planEditService";

const now = "2026-07-01T19:00:00.000Z";
/**
 * Covers x 10 to 14 and y 10 to 12; the expected numbers below follow from these edges.
 */
const table = testTable({ x: 10, y: 10, w: 4, h: 2 });

// In the first case the right edge goes from 14 to 15.2 and snaps to 15, so w is 5. In the last,
// the right edge can't come nearer to x 10 than the least side of 1, and the top edge stops at 11,
// one above the bottom edge at 12.
test.each<[string, Corner, number, number, object]>([
  ["the corner follows the finger", "se", 1.2, 3, { x: 10, y: 10, w: 5, h: 5 }],
  ["the opposite corner stays", "nw", -2, 1, { x: 8, y: 11, w: 6, h: 1 }],
  ["never longer than 16 units", "nw", -30, 0, { x: 0, y: 10, w: 14, h: 2 }],
  ["nor beyond the plan", "se", 40, 40, { x: 10, y: 10, w: 16, h: 16 }],
  ["nor turned inside out", "ne", -20, 20, { x: 10, y: 11, w: 1, h: 1 }],
])("stretching: %s", (_case, corner, dx, dy, expected) => {
  expect(stretched(table, corner, dx, dy, 1)).toMatchObject(expected);
});

test("a piece that stands upright grows where it is pulled", () => {
  // Turned by 90 degrees it covers x 11 to 13 and y 9 to 13. Its "se" corner is at the lower left.
  const upright = stretched({ ...table, rotation: 90 }, "se", 0, 2, 1);
  // At 90 degrees a pull of 2 downwards runs along the width, so w grows from 4 to 6 and h stays
  // 2.
  expect(upright).toMatchObject({ w: 6, h: 2 });
  // An upright piece reaches half its w above its middle. The middle moves from y 11 to 12, and 12
  // - 3 is the same 9 as before.
  const top = upright.y + upright.h / 2 - upright.w / 2;
  expect(top).toBe(9);
});

test("labels follow number and shape until somebody chooses one", () => {
  expect(changedTable(table, { shape: "BAR" }).label).toBe("Barra 4");
  expect(changedTable(table, { number: 7 }).label).toBe("Mesa 7");
  expect(changedTable({ ...table, label: "Terraza A" }, { number: 7 }).label).toBe("Terraza A");
});

test("chairs", () => {
  const oneSide = { ...table, seatsBySide: { top: 4, bottom: 0, left: 0, right: 0 } };
  // 4 - 9 would be below zero, but the other sides are empty, so one chair stays.
  expect(withMoreSeatsAt(oneSide, "top", -9)).toMatchObject({ seats: 1 });
  expect(withMoreSeatsAt(table, "left", 1)).toMatchObject({ seats: 5 });
  // A round table has no chairs by side, so its total is cut to the general limit; the square one
  // below keeps its count untouched.
  expect(reshaped({ ...table, seats: 24 }, "ROUND")).toMatchObject({ seats: 20 });
  expect(reshaped({ ...table, seats: 20 }, "SQUARE")).toEqual({ shape: "SQUARE" });
});

let plan: PlanEditService;
let floor: SalonFloorService;
beforeEach(async () => {
  const db = openTestDatabase();
  floor = new SalonFloorService(db);
  plan = new PlanEditService(floor);
  await db.diningTables.add(table);
  await db.diningAreas.bulkAdd(
    ["area-1", "area-2"].map((id, sortOrder) => ({
      ...salonScope,
      id,
      name: id,
      sortOrder,
      active: true,
      updatedAt: now,
    })),
  );
});
const tables = async () => (await floor.getFloor(salonScope)).tables;

test("quick changes follow one another, and each leaves alone what the others said", async () => {
  const step = () => plan.changeTable(salonScope, table.id, (at) => movePiece(at, 0.5, 0, 1), now);
  // Started without waiting for one another, so a change that read the table too early would lose
  // an earlier step.
  await Promise.all([
    step(),
    step(),
    plan.changeTable(salonScope, table.id, (at) => withMoreSeatsAt(at, "top", 1), now),
    step(),
    plan.duplicateTable(salonScope, table.id, now),
    plan.duplicateTable(salonScope, table.id, now),
  ]);
  const [first, second, third] = await tables();
  expect([first?.number, second?.number, third?.number]).toEqual([1, 2, 4]);
  // Three steps of 0.5 take x from 10 to 11.5, and the added chair survives the step that follows
  // it.
  expect(third).toMatchObject({ x: 11.5, y: 10, seats: 5 });
  // The copies are made after the chair was added, so they have 5 as well. The second starts at x
  // 4, where the first one ends.
  expect(first).toMatchObject({ label: "Mesa 1", seats: 5, x: 0, y: 0 });
  expect(second).toMatchObject({ x: 4, y: 0 });
});

test("a table that changes areas gets a place of its own there", async () => {
  await plan.addTable(salonScope, "area-2", "SQUARE", now);
  expect(await plan.moveTableToArea(salonScope, table.id, "area-2", now)).toBe(true);
  // The table is already in that area by now, so the answer is false and it keeps its place.
  expect(await plan.moveTableToArea(salonScope, table.id, "area-2", now)).toBe(false);
  expect((await tables()).map(({ areaId, x }) => [areaId, x])).toEqual([
    ["area-2", 0],
    ["area-2", 2],
  ]);
});
