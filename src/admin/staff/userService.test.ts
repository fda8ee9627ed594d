import { beforeEach, expect, test } from "vitest";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { User } from "#core/db/records/user";
import { testShift, testStoreId, testTenant, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { permissionErrorTexts } from "./permissionErrorRules";
import { UserService } from "./userService";

const boss = testUser({ id: "boss", role: "ADMIN", email: "elena@sanmartin.pe" });
const cashier = testUser({ allowedModules: ["POS"] });
const byBoss = { tenantId: testStoreId, actorId: "boss", actorRole: "ADMIN" } as const;
const byCashier = { tenantId: testStoreId, actorId: cashier.id, actorRole: "CASHIER" } as const;

let db: LocalDatabase;
let users: UserService;
beforeEach(async () => {
  db = openTestDatabase();
  users = new UserService(db);
  await db.tenants.add(testTenant());
  await db.users.bulkAdd([boss, cashier]);
});

test("a change without a value removes the field", async () => {
  await users.updateUser(cashier.id, { allowedModules: undefined, name: "Eva" }, byBoss);
  expect(await db.users.get(cashier.id)).toEqual(testUser({ name: "Eva" }));
});

test("what is refused changes nothing, and nobody can be neither changed nor dismissed", async () => {
  const { USER_STORE } = permissionErrorTexts;
  const hired = testUser({ id: "new" });
  await expect(users.updateUser("boss", { name: "Eva" }, byCashier)).rejects.toThrow(USER_STORE);
  await expect(users.createUser(hired, testShift(), byCashier)).rejects.toThrow(USER_STORE);
  await expect(users.deleteUser("boss", byBoss)).rejects.toThrow("No puede eliminar su propia");

  await users.updateUser("nobody", { name: "Eva" }, byBoss);
  await users.deleteUser("nobody", byBoss);
  expect(await db.users.toArray()).toEqual([boss, cashier]);
  expect(await db.cashShifts.count()).toBe(0);
});

test("the stored role counts, not the one that a screen still remembers", async () => {
  await db.users.update("boss", { role: "CASHIER" });
  const dismissal = users.deleteUser(cashier.id, byBoss);
  await expect(dismissal).rejects.toThrow(permissionErrorTexts.USER_STORE);
});

test("two administrators demoted at once leave one", async () => {
  await db.tenants.add(testTenant({ id: "north", parentTenantId: testStoreId }));
  const chiefs = ["a", "b"].map((id) => testUser({ id, role: "ADMIN", tenantId: "north" }));
  await db.users.bulkAdd(chiefs);
  const inNorth = { ...byBoss, tenantId: "north" };

  const outcomes = await Promise.allSettled(
    chiefs.map(({ id }) => users.updateUser(id, { role: "CASHIER" }, inNorth)),
  );
  expect(outcomes.map((outcome) => outcome.status)).toEqual(["fulfilled", "rejected"]);
});

test("someone is hired with his drawer, or not at all", async () => {
  const hired = testUser({ id: "new", email: "eva@sanmartin.pe" });
  await users.createUser(hired, testShift(), byBoss);
  expect(await users.getUserById("new")).toEqual(hired);
  expect(await db.cashShifts.count()).toBe(1);

  const other = { ...hired, id: "new-2" };
  await expect(users.createUser(other, null, byBoss)).rejects.toThrow("Este correo ya pertenece");
  const ana = { ...other, email: "ana@sanmartin.pe" };
  await expect(users.createUser(ana, testShift(), byBoss)).rejects.toThrow();
  expect(await users.getUserById("new-2")).toBeNull();
  await users.deleteUser("new", byBoss);
  expect(await users.getUsersByTenant(testStoreId)).toEqual([boss, cashier]);
});

test("of several people with one address the oldest is found", async () => {
  const email = "eva@sanmartin.pe";
  const { createdAt: _, ...ageless } = testUser({ id: "ageless", email: "ana@sanmartin.pe" });
  await db.users.bulkAdd([
    testUser({ id: "a", email, createdAt: "2026-02-01T00:00:00.000Z" }),
    testUser({ id: "b", email: "Eva@SanMartin.pe", createdAt: "2026-01-01T00:00:00.000Z" }),
    testUser({ id: "c", email: "ana@sanmartin.pe" }),
    ageless as User,
  ]);

  expect(await users.getUserByEmail(" EVA@sanmartin.pe ")).toMatchObject({ id: "b" });
  expect(await users.getUserByEmail("ana@sanmartin.pe")).toMatchObject({ id: "ageless" });
  expect(await users.isEmailRegistered("nadie@sanmartin.pe")).toBe(false);
  expect(await users.getUserByEmail("  ")).toBeNull();
});

test("a sign-in takes over the account", async () => {
  const session = { id: "s1", startedAt: "2026-07-01T13:00:00.000Z", deviceName: "Caja 2" };
  await users.claimSession(cashier.id, session);
  await users.claimSession(cashier.id, { ...session, id: "" });
  expect(await db.users.get(cashier.id)).toEqual({ ...cashier, activeSession: session });
});
