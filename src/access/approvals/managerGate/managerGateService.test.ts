import { beforeEach, expect, test, vi } from "vitest";
import { UserService } from "#admin/staff/userService";
import { checkLockout, clearLockout, lockoutKey, recordFailedAttempt } from "#core/device/lockout";
import { testStoreId, testTenant, testUser } from "../../../../testing/records";
import { openTestDatabase } from "../../../../testing/testDatabase";
import { ManagerGateService } from "./managerGateService";

const boss = testUser({ id: "boss", role: "ADMIN", email: "elena@sanmartin.pe" });
const accountKey = lockoutKey("login", boss.email);
const wrongText = "Contraseña incorrecta. Intenta de nuevo.";
const lockedText = "Demasiados intentos. Espera 5 minutos para volver a intentarlo.";

beforeEach(() => clearLockout(accountKey));

/** A gate whose passwords are right when they are "right". Without connection it can't tell. */
function openGate() {
  const gate = { now: Date.now(), isOnline: true };
  const service = new ManagerGateService(
    new UserService(openTestDatabase()),
    {
      async verifyAdminPassword(password) {
        if (!gate.isOnline) throw new Error("Error de conexión.");
        return password === "right";
      },
    },
    () => gate.now,
  );
  const attempt = (password: string) =>
    service.authorize(boss, password).then(
      () => "approved",
      (error: Error) => error.message,
    );
  return { gate, service, attempt };
}

test("the fifth wrong password in a row locks the gate for five minutes", async () => {
  const { gate, service, attempt } = openGate();
  for (const password of ["no", "no", "no", "no"]) expect(await attempt(password)).toBe(wrongText);
  expect(await attempt("")).toBe("Escribe la contraseña del encargado."); // none is no wrong one
  expect(await attempt("right")).toBe("approved");
  for (const password of ["no", "no", "no", "no"]) expect(await attempt(password)).toBe(wrongText);
  expect(service.isLocked()).toBe(false);
  expect(await attempt("no")).toBe(lockedText);
  expect(service.isLocked()).toBe(true);
  expect(await attempt("right")).toBe(lockedText);
  gate.now += 300_000;
  expect(service.isLocked()).toBe(false);
  expect(await attempt("no")).toBe(wrongText);
});

test("nobody is locked out while no password is looked at: without connection, or once the account is locked", async () => {
  const { gate, service, attempt } = openGate();
  gate.isOnline = false;
  for (let count = 0; count < 6; count++) expect(await attempt("right")).toBe("Error de conexión.");
  for (let count = 0; count < 5; count++) await recordFailedAttempt(accountKey, gate.now);
  for (let count = 0; count < 6; count++) expect(await attempt("no")).toBe("Error de conexión.");
  expect(service.isLocked()).toBe(false);
});

test("the wrong password that locks an account counts like the others", async () => {
  const service = new ManagerGateService(new UserService(openTestDatabase()), {
    async verifyAdminPassword() {
      await recordFailedAttempt(accountKey, Date.now());
      const locked = await checkLockout(accountKey, Date.now());
      if (locked) throw new Error(locked);
      return false;
    },
  });
  for (let count = 0; count < 4; count++) {
    await expect(service.authorize(boss, "no")).rejects.toThrow(wrongText);
  }
  await expect(service.authorize(boss, "no")).rejects.toThrow(lockedText);
});

test("a cashier approves nothing, also when he was a manager until a moment ago", async () => {
  const db = openTestDatabase();
  const service = new ManagerGateService(new UserService(db), {
    verifyAdminPassword: async () => true,
  });
  const refusal = "Solo un encargado puede autorizarlo.";
  await expect(service.authorize({ ...boss, role: "CASHIER" }, "right")).rejects.toThrow(refusal);
  await db.users.add({ ...boss, role: "CASHIER" });
  await expect(service.authorize(boss, "right")).rejects.toThrow(refusal);
});

test("a branch is approved by its own managers and the main store's administrators", async () => {
  const db = openTestDatabase();
  const branch = testTenant({ id: "branch", parentTenantId: testStoreId });
  const person = (id: string, tenantId: string, role: "ADMIN" | "SUPERVISOR" | "CASHIER") =>
    testUser({ id, tenantId, role, email: `${id}@x.pe` });
  await db.users.bulkAdd([
    person("a-cashier", "branch", "CASHIER"),
    person("b-supervisor", "branch", "SUPERVISOR"),
    person("c-admin", testStoreId, "ADMIN"),
    { ...person("c-admin", "branch", "ADMIN"), id: "copy" }, // she opened the branch
    person("d-supervisor", testStoreId, "SUPERVISOR"),
  ]);
  const service = new ManagerGateService(new UserService(db), { verifyAdminPassword: vi.fn() });
  const managers = await service.listManagers("branch", branch);
  expect(managers.map(({ id }) => id)).toEqual(["b-supervisor", "c-admin"]);
});
