import { beforeEach, expect, test } from "vitest";
import { testSale, testStoreId, testUser } from "../../testing/records";
import { openTestDatabase } from "../../testing/testDatabase";
import { parseTarget } from "./goalRules";
import { SalesGoalService } from "./salesGoalService";

const march = { year: 2026, month: 3 };
const own = { currentStoreId: testStoreId, storeId: testStoreId };
const branch = { currentStoreId: "branch", storeId: "branch" };
const branchFromMain = { currentStoreId: testStoreId, storeId: "branch" };
const boss = testUser({ id: "boss", role: "ADMIN" });
const entry = { targetAmount: 9000, supervisorId: "boss" };

let db = openTestDatabase();
let goals = new SalesGoalService(db);
beforeEach(() => {
  db = openTestDatabase();
  goals = new SalesGoalService(db);
});

test("a month has the sales that the store made in it by Lima's clock, and no cancelled one", async () => {
  const times = {
    "last evening of February": "2026-03-01T04:59:59.999Z",
    "first moment": "2026-03-01T05:00:00.000Z",
    "first day": "2026-03-01",
    "last day": "2026-03-31",
    "last moment": "2026-04-01T04:59:59.999Z",
    "1 April": "2026-04-01",
    "first moment of April": "2026-04-01T05:00:00.000Z",
  };
  const made = Object.entries(times).map(([id, createdAt]) => testSale({ id, createdAt }));
  await db.sales.bulkAdd([
    ...made,
    testSale({ id: "cancelled", createdAt: "2026-03-09", status: "CANCELLED" }),
    testSale({ id: "branch's", createdAt: "2026-03-09", tenantId: "branch" }),
  ]);
  const sales = await goals.getStoreSalesForMonth(testStoreId, march);
  expect(sales.map(({ id }) => id)).toEqual([
    "first day",
    "first moment",
    "last day",
    "last moment",
  ]);
});

test("a branch keeps the goal that it set when the main store changes it", async () => {
  const supervisor = testUser({ id: "supervisor", role: "SUPERVISOR", tenantId: "branch" });
  await goals.saveGoal(branch, march, entry, supervisor);
  const first = await goals.getStoreGoal(branch, march);
  await goals.saveGoal(branchFromMain, march, { targetAmount: 12_000 }, boss);
  expect(await db.salesGoals.toArray()).toEqual([
    { ...first, targetAmount: 12_000, updatedAt: expect.any(String) },
  ]);
});

test("a goal that the main store set for a branch is seen from there alone", async () => {
  await goals.saveGoal(branchFromMain, march, entry, boss);
  expect(await goals.getStoreGoal(branchFromMain, march)).toMatchObject(entry);
  expect(await goals.getStoreGoal(branch, march)).toBeNull();
  expect(await goals.getStoreGoal(own, march)).toBeNull();
});

test("of two goals that devices set without a connection the last one counts, and is the one to change", async () => {
  await goals.saveGoal(own, march, entry, boss);
  const goal = await goals.getStoreGoal(own, march);
  if (!goal) throw new Error("The goal was not stored.");
  const at = (hour: string) => `2026-03-02T${hour}:00:00.000Z`;
  await db.salesGoals.bulkPut([
    { ...goal, id: "a", targetAmount: 1000, updatedAt: at("10") },
    { ...goal, id: "b", targetAmount: 2000, updatedAt: at("11") },
    { ...goal, id: "c", targetAmount: 3000, updatedAt: at("09") },
  ]);
  await db.salesGoals.delete(goal.id);
  expect(await goals.getStoreGoal(own, march)).toMatchObject({ id: "b" });
  await goals.saveGoal(own, march, { targetAmount: 4000 }, boss);
  expect((await db.salesGoals.toArray()).map(({ targetAmount }) => targetAmount)).toEqual([
    ...[1000, 4000, 3000],
  ]);
});

test.each([
  ["of another store", branchFromMain, entry, "Solo puedes poner metas en las tiendas que admin"],
  ["of nothing", own, { ...entry, targetAmount: 0 }, "Ingresa un monto de meta valido mayor a 0"],
  ["of nobody", own, { ...entry, supervisorId: "" }, "Selecciona un supervisor o encargado"],
])(
  "a supervisor's goal %s is refused and leaves nothing behind",
  async (_case, store, wrong, text) => {
    const supervisor = testUser({ role: "SUPERVISOR" });
    await expect(goals.saveGoal(store, march, wrong, supervisor)).rejects.toThrow(text);
    expect(await db.salesGoals.count()).toBe(0);
  },
);

test("who was named with the newest goal answers for the store, whatever the month", async () => {
  await db.users.bulkAdd([boss, testUser({ id: "luis", name: "Luis Rojas" })]);
  expect(await goals.getSupervisor(own)).toBeNull();
  await goals.saveGoal(own, march, entry, boss);
  const [goal] = await db.salesGoals.toArray();
  if (goal) {
    const earlier = { id: "earlier", month: 4, createdAt: "2020-01-01T00:00:00.000Z" };
    await db.salesGoals.add({ ...goal, ...earlier, supervisorId: "luis" });
  }
  expect(await goals.getSupervisor(own)).toEqual(boss);
});

test.each([
  ["30000", 30_000],
  ["30,000", 30_000],
  ["1,234,567.50", 1_234_567.5],
  ["30000,5", 30_000.5],
  ["30000.005", 0],
  ["treinta", 0],
  ["", 0],
])("the amount %o is read as %d", (typed, expected) => {
  expect(parseTarget(typed)).toBe(expected);
});
