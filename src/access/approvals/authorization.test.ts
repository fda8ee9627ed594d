import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import type { GuardedAction, Tenant } from "#core/db/records/tenant";
import { syncManager } from "#core/sync/syncManager";
import { testStoreId, testTenant, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import type { Authorization } from "./approvalRules";
import {
  approvalTables,
  consumeApproval,
  requiresApproval,
  resolveAuthorization,
} from "./authorization";
import { currentVoidCode } from "./voidCode";
import { storeVoidCodeSecret } from "./voidCodeSecret";

const secret = "3132333435363738393031323334353637383930";
const now = Date.parse("2026-07-01T15:00:00.000Z");
const ago = (minutes: number) => new Date(now - minutes * 60_000).toISOString();

const cashier = testUser();
const admin = testUser({ id: "boss", name: "Elena Rojas", role: "ADMIN" });
const outsider = testUser({ id: "stranger", role: "ADMIN", tenantId: "other-business" });
const branch = testTenant({ id: "branch", parentTenantId: testStoreId });

const approved: ApprovalRequest = {
  id: "request-1",
  tenantId: testStoreId,
  action: "CANCEL_SALE",
  payload: { saleId: "sale-1" },
  summary: "",
  reason: "",
  requestedById: cashier.id,
  requestedByName: cashier.name,
  status: "APPROVED",
  deviceId: "till-1",
  requestedAt: ago(20),
  decidedById: admin.id,
  decidedByName: admin.name,
  decidedAt: ago(10),
};
const byRequest: Authorization = { kind: "APPROVED", requestId: approved.id };

let db: LocalDatabase;
beforeEach(async () => {
  vi.useFakeTimers({ now, toFake: ["Date"] });
  db = openTestDatabase();
  await db.tenants.bulkAdd([testTenant(), branch, testTenant({ id: "other-business" })]);
  await db.users.bulkAdd([cashier, admin, outsider]);
  return () => vi.useRealTimers();
});

const resolve = (authorization?: Authorization, fields: object = {}) =>
  resolveAuthorization(db, {
    tenantId: testStoreId,
    action: "CANCEL_SALE",
    actor: cashier,
    expected: { saleId: "sale-1" },
    authorization,
    ...fields,
  });

const actions: GuardedAction[] = [
  "CANCEL_SALE",
  "CHANGE_PAYMENT",
  "CASH_WITHDRAWAL",
  "OPENING_MISMATCH",
];

test.each<[string, Tenant["cashierPermissions"], boolean[]]>([
  ["that never set anything", undefined, [true, false, true, true]],
  [
    "that trusts its cashiers",
    { CANCEL_SALE: "FREE", OPENING_MISMATCH: "FREE" },
    [false, false, true, false],
  ],
  ["that doesn't", { CHANGE_PAYMENT: "APPROVAL" }, [true, true, true, true]],
])("in a store %s", async (_case, cashierPermissions, expected) => {
  await db.tenants.put(testTenant({ ...(cashierPermissions && { cashierPermissions }) }));

  for (const [index, action] of actions.entries()) {
    const needsYes = expected[index];
    expect(await requiresApproval(db, testStoreId, action, cashier)).toBe(needsYes);
    expect(await requiresApproval(db, testStoreId, action, admin)).toBe(false);
    const supervisor = testUser({ role: "SUPERVISOR" });
    expect(await requiresApproval(db, testStoreId, action, supervisor)).toBe(needsYes);
    const answer = resolve(undefined, { action });
    if (needsYes) await expect(answer).rejects.toThrow("Esta accion requiere la aprobacion");
    else expect(await answer).toBeNull();
  }
});

test("an administrator authorizes himself, whatever was typed", async () => {
  const wrongCode = { kind: "CODE", code: "0000" } as const;
  expect(await resolve(wrongCode, { actor: admin })).toEqual({ id: "boss", name: "Elena Rojas" });
  expect(await db.appMeta.count()).toBe(0);
});

test("a request approved for exactly this counts, in the name of who approved it", async () => {
  await db.approvalRequests.add(approved);
  expect(await resolve(byRequest)).toEqual({ id: "boss", name: "Elena Rojas" });
});

const notApproved = "La solicitud no esta aprobada para esta accion.";
const noAdministrator = "La aprobacion no indica que administrador la dio.";
const { decidedAt: _, ...undated } = approved;

test.each<[string, ApprovalRequest, object, string]>([
  ["is still waiting", { ...approved, status: "PENDING" }, {}, notApproved],
  ["was used before", { ...approved, status: "APPLIED" }, {}, notApproved],
  ["belongs to another store", { ...approved, tenantId: "branch" }, {}, notApproved],
  ["allows another action", { ...approved, action: "CASH_WITHDRAWAL" }, {}, notApproved],
  [
    "is another cashier's",
    { ...approved, requestedById: "user-2" },
    {},
    "La aprobacion pertenece a otro cajero.",
  ],
  ["meets nobody", approved, { actor: null }, "La aprobacion pertenece a otro cajero."],
  [
    "names another sale",
    approved,
    { expected: { saleId: "sale-2" } },
    "La aprobacion corresponde a otra operacion.",
  ],
  [
    "names an amount as text",
    { ...approved, payload: { amount: "50" } },
    { expected: { amount: 50 } },
    "La aprobacion corresponde a otra operacion.",
  ],
  ["doesn't say when", undated, {}, noAdministrator],
  ["was approved by a cashier", { ...approved, decidedById: cashier.id }, {}, noAdministrator],
  [
    "was approved by another business",
    { ...approved, decidedById: outsider.id },
    {},
    noAdministrator,
  ],
  [
    "is 61 minutes old",
    { ...approved, decidedAt: ago(61) },
    {},
    "La aprobacion vencio. Pida una nueva.",
  ],
])("a request that %s allows nothing", async (_case, request, fields, message) => {
  await db.approvalRequests.add(request);
  await expect(resolve(byRequest, fields)).rejects.toThrow(message);
  expect(await db.approvalRequests.get(request.id)).toEqual(request);
});

test("an administrator whose record hasn't arrived here yet is believed", async () => {
  await db.approvalRequests.add({ ...approved, decidedById: "new-boss", decidedAt: ago(60) });
  expect(await resolve(byRequest)).toEqual({ id: "new-boss", name: "Elena Rojas" });
});

test("an approved request serves one operation, and none that fails", async () => {
  await db.approvalRequests.add(approved);
  const cancel = (fail = false) =>
    db.transaction("rw", db.approvalRequests, db.sales, async () => {
      await consumeApproval(db, byRequest, null);
      if (fail) throw new Error("Sin stock.");
    });

  await expect(cancel(true)).rejects.toThrow("Sin stock.");
  expect(await db.approvalRequests.get(approved.id)).toEqual(approved);

  const outcomes = await Promise.allSettled([cancel(), cancel()]);
  expect(outcomes.map((outcome) => outcome.status)).toEqual(["fulfilled", "rejected"]);
  expect(outcomes[1]).toMatchObject({
    reason: new Error("La solicitud ya fue aplicada o no esta aprobada."),
  });
  expect(await db.approvalRequests.get(approved.id)).toMatchObject({
    status: "APPLIED",
    appliedAt: ago(0),
  });
});

const byCode = (code: string): Authorization => ({ kind: "CODE", code });

test("the code read out at the main store opens a branch without any network", async () => {
  const inBranch = { tenantId: "branch" };
  const noCodeYet = "El administrador aun no genero el codigo de anulacion. Pidaselo en Personal.";
  await expect(resolve(byCode("1234"), inBranch)).rejects.toThrow(new Error(noCodeYet));
  syncManager.reportNetwork(false);
  onTestFinished(() => syncManager.reportNetwork(true));
  await expect(resolve(byCode("1234"), inBranch)).rejects.toThrow(
    `${noCodeYet} Si ya tiene uno, conecte este equipo a internet una vez para que lo reciba.`,
  );

  await storeVoidCodeSecret(db, "branch", secret, admin);

  expect(await db.tenants.get("branch")).toEqual(branch);
  expect(await resolve(byCode(await currentVoidCode(secret, now)), inBranch)).toMatchObject({
    id: "boss",
    name: "Elena Rojas (por código)",
  });
});

test("a code serves one operation on a device, also after the clock was set back", async () => {
  await storeVoidCodeSecret(db, testStoreId, secret, admin);
  const spend = async (code: string, fail = false) => {
    const authorizer = await resolve(byCode(code));
    await db.transaction("rw", approvalTables, async () => {
      await consumeApproval(db, byCode(code), authorizer);
      if (fail) throw new Error("Sin stock.");
    });
  };
  const isUsed = "Ese código ya se usó en este equipo. Pida el siguiente: sale solo";
  const earlier = await currentVoidCode(secret, now - 300_000);
  const code = await currentVoidCode(secret, now);

  await expect(spend(code, true)).rejects.toThrow("Sin stock.");
  const outcomes = await Promise.allSettled([spend(code), spend(code)]);
  expect(outcomes.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);
  await expect(spend(code)).rejects.toThrow(isUsed);
  await expect(resolve(byCode(code), { tenantId: "branch" })).rejects.toThrow(isUsed);

  vi.setSystemTime(now + 300_000);
  await spend(await currentVoidCode(secret));
  vi.setSystemTime(now);
  await expect(spend(code)).rejects.toThrow(isUsed);
  await expect(spend(earlier)).rejects.toThrow(isUsed);

  vi.setSystemTime(now + 1000);
  const other = "f".repeat(40); // the administrator made them anew, for one more operation
  await storeVoidCodeSecret(db, testStoreId, other, admin);
  await spend(await currentVoidCode(other));
});

test("five wrong codes lock the store's entry, even for the right one", async () => {
  await storeVoidCodeSecret(db, testStoreId, secret, admin);
  const right = await currentVoidCode(secret, now);
  const wrong = right === "0000" ? "0001" : "0000";

  for (const message of ["Quedan 4", "Quedan 3", "Quedan 2", "Quedan 1", "Demasiados intentos"]) {
    await expect(resolve(byCode(wrong))).rejects.toThrow(message);
  }
  await expect(resolve(byCode(right))).rejects.toThrow("Espere 5 min");

  vi.setSystemTime(now + 300_000);
  expect(await resolve(byCode(right))).toMatchObject({ id: "boss" });
  await expect(resolve(byCode(wrong))).rejects.toThrow("Quedan 4");
});

test("a code that was generated a moment ago is looked for before it counts as wrong", async () => {
  const looks = vi.spyOn(syncManager, "lookForNews");
  onTestFinished(() => looks.mockRestore());
  const code = await currentVoidCode(secret, now);
  const arrives = (voidCodeSecret: string) => async () => {
    await db.tenants.update(testStoreId, { voidCodeSecret });
  };

  looks.mockImplementationOnce(arrives("f".repeat(40))); // the first one ever
  await expect(resolve(byCode(code))).rejects.toThrow("Quedan 4");
  looks.mockImplementationOnce(arrives(secret));
  expect(await resolve(byCode(code))).toMatchObject({ name: "Codigo de anulacion" });
  expect(looks).toHaveBeenCalledTimes(2);
  await resolve(byCode(code));
  expect(looks).toHaveBeenCalledTimes(2); // one that fits waits for nothing
});

test("only an administrator of the business makes a new secret", async () => {
  const save = (user: typeof admin) => storeVoidCodeSecret(db, testStoreId, secret, user);
  await expect(save(cashier)).rejects.toThrow("Solo un administrador puede hacer esto.");
  await expect(save(outsider)).rejects.toThrow("La tienda no pertenece a su empresa.");
  expect(await db.tenants.get(testStoreId)).not.toHaveProperty("voidCodeSecret");
});
