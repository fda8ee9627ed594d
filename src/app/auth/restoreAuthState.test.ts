/*
 * Checks who is still signed in when the page is opened again, and in which store he goes on. The
 * cases fill a test database, put a local session and, for managers, a backend sign-in in place
 * where they need them, and then look at the answer of restoreAuthState.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createLocalSession } from "#access/session/localSession";
import type { User } from "#core/db/records/user";
import { sessionStorageKey } from "#core/device/backendClient";
import { memoryStorage } from "../../../testing/memoryStorage";
import { testTenant, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { restoreAuthState } from "./restoreAuthState";

beforeEach(() => {
  // Each test gets new storage, else the backend sign-in of one case would let in the manager of
  // the next.
  vi.stubGlobal("localStorage", memoryStorage());
  vi.stubGlobal("sessionStorage", memoryStorage());
});

/** A device with a main store and a branch, on which the person was at work. */
async function openDevice(person: Partial<User>) {
  const db = openTestDatabase();
  await db.tenants.bulkAdd([testTenant(), testTenant({ id: "branch" })]);
  const user = testUser({ tenantId: "branch", ...person });
  await db.users.add(user);
  await createLocalSession(user.id, db);
  return db;
}

/** What the backend client keeps of a sign-in whose token has run out. */
const outdatedSession = (email: string) =>
  JSON.stringify({ access_token: "a.b.c", expires_at: 1, user: { email } });

test("a cashier goes on without the backend, in his store", async () => {
  const db = await openDevice({ role: "CASHIER" });
  // No backend sign-in is stored, and a cashier needs none. His own branch wins over the
  // remembered tenant-1, and does so even after its record is gone.
  expect(await restoreAuthState("tenant-1", db)).toMatchObject({
    user: { role: "CASHIER" },
    activeStoreId: "branch",
  });
  await db.tenants.delete("branch");
  expect(await restoreAuthState("tenant-1", db)).toMatchObject({ activeStoreId: "branch" });
});

test.each([
  ["goes on while the backend knows him, also when his token can't be renewed", "ana@x.pe", true],
  ["signs in anew when the backend knows somebody else", "luis@x.pe", false],
  ["signs in anew when the backend knows nobody", null, false],
])("a manager %s", async (_case, hostedEmail, isRestored) => {
  // Differs from the stored address only in its capital letter, which normalizeEmail evens out.
  const db = await openDevice({ role: "ADMIN", email: "Ana@x.pe" });
  if (hostedEmail) localStorage.setItem(sessionStorageKey, outdatedSession(hostedEmail));
  expect((await restoreAuthState("", db)).user !== null).toBe(isRestored);
});

test("an administrator goes on in the store that she had changed to, as long as it is there", async () => {
  const db = await openDevice({ role: "ADMIN", tenantId: "tenant-1", email: "ana@x.pe" });
  // Ties the branch to her own store, so she may go on there; once its record is gone, she is back
  // at her tenantId.
  await db.tenants.update("branch", { parentTenantId: "tenant-1" });
  localStorage.setItem(sessionStorageKey, outdatedSession("ana@x.pe"));
  expect(await restoreAuthState("branch", db)).toMatchObject({ activeStoreId: "branch" });
  await db.tenants.delete("branch");
  expect(await restoreAuthState("branch", db)).toMatchObject({ activeStoreId: "tenant-1" });
});

test("a store that is gone gives way to one that is there", async () => {
  const db = openTestDatabase();
  await db.tenants.add(testTenant({ id: "only" }));
  // With nobody signed in, the first candidate that has a record is taken: neither "gone" nor the
  // main store has one, so it is the first tenant.
  expect(await restoreAuthState("gone", db)).toMatchObject({ user: null, activeStoreId: "only" });
});
