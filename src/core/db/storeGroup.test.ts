import { expect, test } from "vitest";
import { testTenant } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { envelopeOf } from "./recordEnvelope";
import { storeGroupIds, updateTenantKeepingSync } from "./storeGroup";
import { isInSync, syncStateFromEnvelope, syncStateKey } from "./syncState";

test("a business is its main store first, then the store asked for, then its other branches", async () => {
  const db = openTestDatabase();
  const branch = (id: string) => testTenant({ id, parentTenantId: "main", isBranch: true });
  await db.tenants.bulkAdd([branch("a"), branch("b"), testTenant({ id: "main" }), testTenant()]);
  expect(await storeGroupIds(db, "b")).toEqual(["main", "b", "a"]);
  expect(await storeGroupIds(db, "main")).toEqual(["main", "a", "b"]);
  expect(await storeGroupIds(db, "unknown")).toEqual(["unknown"]);
});

test.each([
  ["in sync stays so", testTenant(), true],
  ["with a change that waits goes on waiting", testTenant({ phone: "999" }), false],
])("a store record %s", async (_case, agreed, staysInSync) => {
  const db = openTestDatabase();
  await db.tenants.add(testTenant());
  const entry = syncStateFromEnvelope(envelopeOf("tenants", agreed.id, { ...agreed }));
  await db.syncState.add({ ...entry, cloudUpdatedAt: "2026" });

  await updateTenantKeepingSync(db, "tenant-1", (store) => store && { ...store, city: "Lima" });

  const key = syncStateKey("tenants", "tenant-1", "tenant-1");
  const [after, entryAfter] = [await db.tenants.get("tenant-1"), await db.syncState.get(key)];
  expect(after?.city).toBe("Lima");
  expect(isInSync(entryAfter, { id: "tenant-1", ...after })).toBe(staysInSync);
  expect(entryAfter?.cloudUpdatedAt).toBe("2026");
});
