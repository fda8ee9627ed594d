/*
 * Runs UserService against a real test database: hiring, editing, dismissal, search by address and
 * the takeover of a session. Each test begins with one store, one administrator and one cashier.
 * Many checks compare whole records or whole tables, so a write that should not have happened
 * fails them as well as one that is missing.
 */
import { beforeEach, expect, test } from "vitest";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { User } from "#core/db/records/user";
import { verifyPassword } from "#core/device/passwordHash";
import { permissionErrorTexts } from "#core/sync/permissionErrorRules";
import { testShift, testStoreId, testTenant, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { type StaffForm, staffFormOf, withRole } from "./staffFormRules";
import { UserService } from "./userService";

const boss = testUser({ id: "boss", role: "ADMIN", email: "elena@sanmartin.pe" });
const cashier = testUser({ allowedModules: ["POS"] });
const byBoss = { tenantId: testStoreId, actorId: "boss", actorRole: "ADMIN" } as const;
/**
 * The spaces around the name and the amount given as text are deliberate: the hiring test expects
 * "Eva Ramos" and the number 50.
 */
const eva: StaffForm = {
  ...staffFormOf(null),
  ...{ name: " Eva Ramos ", email: "eva@sanmartin.pe", password: "pan de yema" },
  ...{ assignInitialCash: true, initialCashAmount: "50" },
};
const byCashier = { tenantId: testStoreId, actorId: cashier.id, actorRole: "CASHIER" } as const;

let db: LocalDatabase;
let users: UserService;
// The same ids are added before each test, which would fail on duplicate keys if the database
// still held those of the test before.
beforeEach(async () => {
  db = openTestDatabase();
  users = new UserService(db);
  await db.tenants.add(testTenant());
  await db.users.bulkAdd([boss, cashier]);
});

test("a change without a value removes the field", async () => {
  // A key that is present with the value undefined asks for removal. Fields that the change does
  // not name stay as they were.
  await users.updateUser(cashier.id, { allowedModules: undefined, name: "Eva" }, byBoss);
  expect(await db.users.get(cashier.id)).toEqual(testUser({ name: "Eva" }));
});

test("what is refused changes nothing, and nobody can be neither changed nor dismissed", async () => {
  const { USER_STORE } = permissionErrorTexts;
  await expect(users.updateUser("boss", { name: "Eva" }, byCashier)).rejects.toThrow(USER_STORE);
  await expect(users.hire(eva, byCashier)).rejects.toThrow(USER_STORE);
  await expect(users.deleteUser("boss", byBoss)).rejects.toThrow("No puede eliminar su propia");

  // An unknown id is no error for either call: both resolve, and deleteUser returns before it asks
  // whether the actor may dismiss anyone.
  await users.updateUser("nobody", { name: "Eva" }, byBoss);
  await users.deleteUser("nobody", byBoss);
  expect(await db.users.toArray()).toEqual([boss, cashier]);
  // Eva's form asks for a drawer, so a count of zero shows that her refused hiring left no shift
  // behind either.
  expect(await db.cashShifts.count()).toBe(0);
});

test("the stored role counts, not the one that a screen still remembers", async () => {
  await db.users.update("boss", { role: "CASHIER" });
  // byBoss still claims the role ADMIN, while the record has just become a CASHIER. The refusal
  // shows that the claim is not what decides.
  const dismissal = users.deleteUser(cashier.id, byBoss);
  await expect(dismissal).rejects.toThrow(permissionErrorTexts.USER_STORE);
});

test("two administrators demoted at once leave one", async () => {
  await db.tenants.add(testTenant({ id: "north", parentTenantId: testStoreId }));
  const chiefs = ["a", "b"].map((id) =>
    testUser({ id, email: `${id}@x.pe`, role: "ADMIN", tenantId: "north" }),
  );
  await db.users.bulkAdd(chiefs);
  const inNorth = { ...byBoss, tenantId: "north" };

  // Both changes start before either has ended. North has two administrators, so demoting "a" is
  // allowed, and "b" is then the last one. If both checks could run before the first write, both
  // would pass. allSettled answers in the order of its input, hence fulfilled first.
  const outcomes = await Promise.allSettled(
    chiefs.map(({ id }) => users.updateUser(id, { role: "CASHIER" }, inNorth)),
  );
  expect(outcomes.map((outcome) => outcome.status)).toEqual(["fulfilled", "rejected"]);
});

test("an administrator is herself in every store, and the main one keeps somebody", async () => {
  await db.tenants.add(testTenant({ id: "north", parentTenantId: testStoreId }));
  const chief = { role: "ADMIN", tenantId: "north" } as const;
  // Another id but the boss's address: that is enough for the two records to count as one person,
  // so the boss cannot delete this one either.
  const copy = testUser({ ...chief, id: "copy", name: "Elena", email: boss.email });
  await db.users.bulkAdd([copy, testUser({ ...chief, id: "luis", email: "luis@x.pe" })]);
  const inNorth = { ...byBoss, tenantId: "north" };
  await expect(users.deleteUser("copy", inNorth)).rejects.toThrow("No puede eliminar su propia");
  // Name and address are both changed in the form, but this is her own profile, so only the name
  // reaches the record. The address changes through followAddress.
  const typed = { ...staffFormOf(copy), name: "Elena Rojas", email: "otra@x.pe" };
  await users.editStaffMember(copy, typed, inNorth);
  expect(await db.users.get("copy")).toEqual({ ...copy, name: "Elena Rojas" });

  // She would be gone from the main store, too.
  const byLuis = { ...inNorth, actorId: "luis" };
  // North would still have luis, so it is the main store, where she is the sole administrator,
  // that causes the refusal.
  await expect(users.deleteUser("copy", byLuis)).rejects.toThrow("al menos un administrador");

  // Called with the record from north, it must also reach the one in the main store. That is why
  // two people are found under the new address.
  await users.followAddress(copy, "elena@nueva.pe");
  expect(await users.getUsersByEmail("elena@nueva.pe")).toHaveLength(2);
});

test("someone is hired with his drawer, or not at all", async () => {
  // The answer is the shift that was stored, and it must equal the only row of the table.
  const shift = await users.hire(eva, byBoss);
  const hired = await users.getUserByEmail(eva.email);
  expect(hired).toMatchObject({ tenantId: testStoreId, name: "Eva Ramos", role: "CASHIER" });
  expect(await verifyPassword(eva.password, hired ?? {})).toBe(true);
  expect(await db.cashShifts.toArray()).toEqual([shift]);
  expect(shift).toMatchObject({ cashierId: hired?.id, initialCash: 50 });

  await expect(users.hire(eva, byBoss)).rejects.toThrow("Este correo ya pertenece");
  const ana = { ...eva, email: "ana@sanmartin.pe" };
  // The three spoiled forms fail on different checks: an address in use, a name that is blank once
  // trimmed, and a waiter without a PIN.
  await expect(users.hire({ ...ana, name: " " }, byBoss)).rejects.toThrow("Complete el nombre");
  await expect(users.hire(withRole(ana, "WAITER"), byBoss)).rejects.toThrow("El PIN del mozo");
  const atRegister = testShift({ cashierId: hired?.id ?? "", terminalId: "till-1" });
  // This has to be stored before the hook below is set, because from then on each new shift fails.
  await db.cashShifts.add(atRegister);
  db.cashShifts.hook("creating", () => {
    throw new Error("El equipo no tiene espacio.");
  });
  // The person is added before the drawer, so when the drawer fails the transaction has to take
  // the person back. Otherwise ana would be found below.
  await expect(users.hire(ana, byBoss)).rejects.toThrow();
  expect(await users.getUserByEmail(ana.email)).toBeNull();

  // What he never took to a register nobody can count. At one, whoever comes next does.
  await users.deleteUser(hired?.id ?? "", byBoss);
  expect(await users.getUsersByTenant(testStoreId)).toEqual([boss, cashier]);
  // Nobody counted the money, so the drawer closes with the 50 it was opened with, and the
  // difference is 0.
  expect(await db.cashShifts.get(shift?.id ?? "")).toMatchObject({
    ...{ status: "CLOSED", actualCash: 50, difference: 0 },
    notes: `Cerrado al eliminar a Eva Ramos por ${boss.name}, sin contar el dinero.`,
  });
  // The same cashier's second shift has a terminalId, so the deletion passes over it and it stays
  // exactly as it was added.
  expect(await db.cashShifts.get(atRegister.id)).toEqual(atRegister);
});

test("an edit leaves alone what another device changed while the form was open", async () => {
  await db.users.update(cashier.id, { role: "BAKER", allowedModules: ["PRODUCTION"] });
  // The form is filled from the cashier record as it was before the other device's change.
  // Measured against that record, only name and password differ, so the new role and modules are
  // not written over.
  const typed = { ...staffFormOf(cashier), name: "Rosa Quispe Luna", password: "otra clave" };
  await users.editStaffMember(cashier, typed, byBoss);
  const edited = await db.users.get(cashier.id);
  expect(edited).toMatchObject({
    ...{ name: "Rosa Quispe Luna", role: "BAKER", allowedModules: ["PRODUCTION"] },
  });
  expect(await verifyPassword("otra clave", edited ?? {})).toBe(true);

  await db.users.delete(cashier.id);
  // updateUser passes silently over a missing record, so the editor looks for the person first and
  // says that the change was not saved.
  await expect(users.editStaffMember(cashier, typed, byBoss)).rejects.toThrow("ya no está");
});

test("of several people with one address the oldest is found", async () => {
  const email = "eva@sanmartin.pe";
  // A record without createdAt counts as older than one with a date, so "ageless" is found before
  // "c".
  const { createdAt: _, ...ageless } = testUser({ id: "ageless", email: "ana@sanmartin.pe" });
  await db.users.bulkAdd([
    testUser({ id: "a", email, createdAt: "2026-02-01T00:00:00.000Z" }),
    testUser({ id: "b", email: "Eva@SanMartin.pe", createdAt: "2026-01-01T00:00:00.000Z" }),
    testUser({ id: "c", email: "ana@sanmartin.pe" }),
    ageless as User,
  ]);

  // Case and surrounding spaces do not matter, neither in what is typed nor in what is stored. "a"
  // and "b" therefore share an address, and "b", a month older, is found.
  expect(await users.getUserByEmail(" EVA@sanmartin.pe ")).toMatchObject({ id: "b" });
  expect(await users.getUserByEmail("ana@sanmartin.pe")).toMatchObject({ id: "ageless" });
  expect(await users.isEmailRegistered("nadie@sanmartin.pe")).toBe(false);
  expect(await users.getUserByEmail("  ")).toBeNull();
});

test("a sign-in takes over the account", async () => {
  const session = { id: "s1", startedAt: "2026-07-01T13:00:00.000Z", deviceName: "Caja 2" };
  await users.claimSession(cashier.id, session);
  // A session with an empty id is ignored and does not clear the one claimed before.
  await users.claimSession(cashier.id, { ...session, id: "" });
  expect(await db.users.get(cashier.id)).toEqual({ ...cashier, activeSession: session });
});
