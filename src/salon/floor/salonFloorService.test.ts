/*
 * Runs the floor service against a test database and checks what it stores and what it refuses.
 * Most cases begin with twoFloors, which applies a template and hands back two areas and the first
 * two tables. Accounts are put straight into openOrders, so each test decides who is sitting
 * where. The expected messages are part of what is checked.
 */
import { beforeEach, expect, test } from "vitest";
import { salonScope, testOrder, testTable } from "../../../testing/salonRecords";
import { openTestDatabase } from "../../../testing/testDatabase";
import { tableEditFields } from "./floorPieceRules";
import { SalonFloorService } from "./salonFloorService";

const now = "2026-07-01T19:00:00.000Z";
let db: ReturnType<typeof openTestDatabase>;
let floor: SalonFloorService;
// A new database for each test matters because a template can be applied only once per store.
beforeEach(() => {
  db = openTestDatabase();
  floor = new SalonFloorService(db);
});

async function twoFloors() {
  const { areas, tables } = await floor.applyTemplate(salonScope, "RESTAURANTE_2_PISOS", now);
  const [ground, upstairs] = areas;
  const [first, second] = tables;
  // Narrows the values for the type checker, and stops with a clear message if the template ever
  // yields fewer records.
  if (!ground || !upstairs || !first || !second) throw new Error("no floor");
  return { ground, upstairs, first, second, tables };
}

test("a template makes the whole floor once", async () => {
  const { tables, upstairs } = await twoFloors();
  expect(tables).toHaveLength(16);
  // Index 8 is the first table upstairs: numbering goes on after the eight below, while the
  // position starts again at the corner.
  expect(tables[8]).toMatchObject({ areaId: upstairs.id, label: "Mesa 9", x: 0, y: 0 });
  // Even a different template is refused once the store has a floor.
  await expect(floor.applyTemplate(salonScope, "BAR_BARRA", now)).rejects.toThrow(
    "Esta tienda ya tiene un salón configurado",
  );
});

test("nothing is taken away under people who eat there", async () => {
  const { ground, upstairs, first } = await twoFloors();
  // A requested bill still counts as an open account, so it protects the table just as an OPEN
  // order does.
  await db.openOrders.add(testOrder({ tableId: first.id, status: "BILL_REQUESTED" }));
  await expect(floor.removeTable(salonScope, first.id, now)).rejects.toThrow(
    "No se puede quitar Mesa 1: tiene una cuenta abierta",
  );
  await expect(floor.removeArea(salonScope, ground.id, now)).rejects.toThrow(
    "No se puede quitar la zona Primer piso: Mesa 1 tiene una cuenta abierta",
  );
  // Nobody sits upstairs, so the area goes together with its eight tables, leaving the eight on
  // the ground floor.
  await floor.removeArea(salonScope, upstairs.id, now);
  expect((await floor.getFloor(salonScope)).tables).toHaveLength(8);
  // The ground floor still has its open account, yet the answer is now about the last area, so
  // that rule is checked before the accounts.
  await expect(floor.removeArea(salonScope, ground.id, now)).rejects.toThrow(
    "Debe quedar al menos una zona en el salón",
  );
});

test("a table keeps its chairs when somebody only moves it, and loses their places when it becomes round", async () => {
  const { first } = await twoFloors();
  // The sum of 4 matches the seats of the first table, as the chair rules require.
  const sides = { top: 2, bottom: 2, left: 0, right: 0 };
  const fields = tableEditFields(first);
  await floor.saveTable(salonScope, { ...fields, seatsBySide: sides }, now);
  // These fields were taken before the sides were stored and do not mention them. Leaving them out
  // must keep the stored ones.
  const moved = await floor.saveTable(salonScope, { ...fields, x: 7 }, now);
  expect(moved).toMatchObject({ x: 7, seatsBySide: sides });
  // Again without sides, but a round table cannot have any, so the stored ones are dropped instead
  // of kept.
  const round = await floor.saveTable(salonScope, { ...fields, shape: "ROUND" }, now);
  expect(round).not.toHaveProperty("seatsBySide");
});

test("tables are joined and split; one left alone can be joined anew", async () => {
  const { first, second, tables } = await twoFloors();
  await floor.joinTables(salonScope, first.id, second.id, now);
  const third = tables[2]?.id ?? "";
  // The refusal names the second table, which is already in a group, and not the third.
  await expect(floor.joinTables(salonScope, third, second.id, now)).rejects.toThrow(
    "Mesa 2 ya está junta con otras mesas",
  );
  // Leaves the second table as the only one of its group, and the next join shows that such a
  // remainder does not block it.
  await floor.removeTable(salonScope, first.id, now);
  await floor.joinTables(salonScope, third, second.id, now);
  // The group id is read back from the database, as the split takes the id of the group and not of
  // a table.
  const { joinGroupId } = (await db.diningTables.get(second.id)) ?? {};
  await floor.splitTables(salonScope, joinGroupId ?? "", now);
  // The key itself must be gone, not merely set to undefined.
  expect(await db.diningTables.get(second.id)).not.toHaveProperty("joinGroupId");
});

test("areas change places", async () => {
  const { upstairs } = await twoFloors();
  // Only one area is named; the one left out follows after it.
  await floor.reorderAreas(salonScope, [upstairs.id], now);
  const { areas } = await floor.getFloor(salonScope);
  expect(areas.map(({ name }) => name)).toEqual(["Segundo piso", "Primer piso"]);
});

test("another store's table is out of reach", async () => {
  // The id exists, but in another store, and the answer is the same as for a table that does not
  // exist.
  await db.diningTables.add(testTable({ storeId: "branch" }));
  await expect(floor.removeTable(salonScope, "table-4", now)).rejects.toThrow(
    "La mesa no existe en esta tienda",
  );
});

test("joined tables part once their last account has left", async () => {
  const { first, second } = await twoFloors();
  await floor.joinTables(salonScope, first.id, second.id, now);
  // Reads the record anew on each call, since release changes the database and not the objects
  // held here.
  const isJoined = async () => Boolean((await db.diningTables.get(first.id))?.joinGroupId);

  // The account is at the second table while the first is released, so the check has to look at
  // the whole group.
  await db.openOrders.add(testOrder({ tableId: second.id }));
  await floor.releaseTable(salonScope, first.id, now);
  expect(await isJoined()).toBe(true);

  await db.openOrders.update("order-1", { status: "CLOSED" });
  await floor.releaseTable(salonScope, first.id, now);
  expect(await isJoined()).toBe(false);
});
