import { beforeEach, expect, test, vi } from "vitest";
import { writeDeviceState } from "#core/device/deviceState";
import { memoryStorage } from "../../../testing/memoryStorage";
import { testShift, testStoreId, testTenant, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import {
  createLocalSession,
  currentSessionUserId,
  readLocalSessionInfo,
  worksForStore,
} from "./localSession";
import { takeoverTimeText } from "./sessionClaimRules";
import { claimOrFindTakeover, dismissTakeover } from "./sessionTakeover";

beforeEach(() => {
  vi.stubGlobal("localStorage", memoryStorage());
  vi.stubGlobal("sessionStorage", memoryStorage());
});

const hour = 3_600_000;

test("a session ends 12 hours after the sign-in, whatever was done meanwhile", async () => {
  const db = openTestDatabase();
  const start = Date.parse("2026-07-01T13:00:00.000Z");
  await createLocalSession("rosa", db, start);
  expect(await currentSessionUserId(db, start + 12 * hour - 1)).toBe("rosa");
  expect(await currentSessionUserId(db, start + 12 * hour)).toBeNull();
  expect(await db.appMeta.count()).toBe(0);
  expect(localStorage.getItem("vendrix_session_token")).toBeNull();
});

test.each([
  ["a cashier in her store", {}, testStoreId, true],
  ["a cashier who was moved to the branch", { tenantId: "branch" }, testStoreId, false],
  ["an administrator in the branch", { role: "ADMIN" }, "branch", true],
  ["an administrator in a branch that was closed", { role: "ADMIN" }, "closed", false],
  ["the platform's owner before he chose a store", { role: "SUPERADMIN", tenantId: "" }, "", true],
] as const)("%s still works there: %o", async (_case, fields, storeId, expected) => {
  const db = openTestDatabase();
  const branch = testTenant({ id: "branch", parentTenantId: testStoreId });
  await db.tenants.bulkAdd([testTenant(), branch]);
  await db.users.add(testUser({ id: "rosa", ...fields }));
  expect(await worksForStore("rosa", storeId, db)).toBe(expected);
  await db.users.delete("rosa");
  expect(await worksForStore("rosa", storeId, db)).toBe(false);
});

test("at a till everybody of the business works for the till's store, also when it is moved", async () => {
  const db = openTestDatabase();
  const branch = testTenant({ id: "branch", parentTenantId: testStoreId });
  await db.tenants.bulkAdd([testTenant(), branch, testTenant({ id: "other" })]);
  await db.users.bulkAdd([testUser({ id: "rosa" }), testUser({ id: "luis", tenantId: "other" })]);
  const open = testShift({ cashierId: "rosa" });
  await db.cashShifts.add(open);
  writeDeviceState({
    ...{ status: "APPROVED", tenantId: "branch", deviceClass: "POS" },
    ...{ deviceName: "Caja 1", checkedAt: "2026-07-01T13:00:00.000Z" },
  });
  expect(await worksForStore("rosa", "branch", db)).toBe(true);
  expect(await worksForStore("luis", "branch", db)).toBe(false);
  // Her shift for the main store ends first.
  expect(await worksForStore("rosa", testStoreId, db)).toBe(true);
  await db.cashShifts.update(open.id, { status: "CLOSED" });
  expect(await worksForStore("rosa", testStoreId, db)).toBe(false);
});

test("the next person's session replaces the last one's, and a token without its record is none", async () => {
  const db = openTestDatabase();
  await createLocalSession("rosa", db);
  await createLocalSession("luis", db);
  expect(await currentSessionUserId(db)).toBe("luis");
  expect(await db.appMeta.count()).toBe(1);

  await db.appMeta.clear();
  expect(await currentSessionUserId(db)).toBeNull();
  expect(localStorage.getItem("vendrix_session_token")).toBeNull();
});

test("a cashier who signs in elsewhere is told so on the first device, once for each other session", async () => {
  const db = openTestDatabase();
  const rosa = testUser({ id: "rosa" });
  await db.users.add(rosa);
  await createLocalSession("rosa", db);
  const onClaimed = vi.fn();
  const look = () => claimOrFindTakeover(rosa, "  ", onClaimed, db);

  expect(await look()).toBeNull();
  const own = await readLocalSessionInfo(db);
  expect(onClaimed).toHaveBeenCalledTimes(1);
  expect((await db.users.get("rosa"))?.activeSession).toEqual({
    id: own?.sessionId,
    startedAt: own?.startedAt,
    deviceName: "Otro equipo",
  });

  const onOtherDevice = {
    id: "second",
    startedAt: "2026-07-01T13:00:00.000Z",
    deviceName: "Caja 2",
  };
  await db.users.update("rosa", { activeSession: onOtherDevice });
  expect(await look()).toEqual(onOtherDevice);
  dismissTakeover(onOtherDevice);
  expect(await look()).toBeNull();

  const third = { ...onOtherDevice, id: "third" };
  await db.users.update("rosa", { activeSession: third });
  expect(await look()).toEqual(third);
  expect(onClaimed).toHaveBeenCalledTimes(1);
});

test("administrators may work on several devices at once", async () => {
  const db = openTestDatabase();
  const owner = testUser({ id: "owner", role: "ADMIN" });
  await db.users.add(owner);
  await createLocalSession("owner", db);
  await claimOrFindTakeover(owner, "Caja 1", () => {}, db);
  expect(await db.users.get("owner")).not.toHaveProperty("activeSession");
});

test.each([
  ["2026-07-01T19:05:00.000Z", "01/07 a las 14:05"],
  ["2026-07-02T05:05:00.000Z", "02/07 a las 00:05"],
  ["ayer", "hace un momento"],
])("the other session of %s began %s", (startedAt, text) => {
  expect(takeoverTimeText(startedAt)).toBe(text);
});
