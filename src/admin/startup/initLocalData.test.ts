/*
 * Starts the local data on a test database and checks what each step leaves behind: new modules,
 * repaired products, credentials without readable secrets, and demo data. Changes guarded by a
 * marker run once per database, while the removal of readable secrets runs at each start. The last
 * test covers calls that overlap and a run that fails halfway.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { LocalDatabase } from "#core/db/localDatabase";
import { envelopeOf } from "#core/db/recordEnvelope";
import type { Product } from "#core/db/records/product";
import type { User } from "#core/db/records/user";
import { stableHash } from "#core/db/stableHash";
import { syncStateFromEnvelope } from "#core/db/syncState";
import { createPasswordHash, verifyPassword } from "#core/device/passwordHash";
import { testProduct, testTenant, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { initLocalData } from "./initLocalData";

let db: LocalDatabase;
beforeEach(() => {
  db = openTestDatabase();
});
/**
 * Hands on the very promise of initLocalData. An async wrapper would make a new one for each call,
 * and the test of shared runs compares them by identity.
 */
const start = (includeDemoData = false) => initLocalData({ includeDemoData }, db);

test("a new device only notes that it is up to date", async () => {
  await start();
  const filled: string[] = [];
  for (const table of db.tables) if (await table.count()) filled.push(table.name);
  expect(filled).toEqual(["appMeta"]);
  // Primary keys come back sorted, not in the order of the run: product normalization runs before
  // the photos but is listed after them.
  expect(await db.appMeta.toCollection().primaryKeys()).toEqual([
    "migrate:core-modules:v1",
    "migrate:fiados-module:v1",
    "migrate:photos-apart:v1",
    "migrate:product-normalization:v1",
    "migrate:revoke-legacy-credentials:v2",
  ]);
});

const newModules = [
  ..."TRANSFERS PHYSICAL_INVENTORY AUDIT_HUB RECEPTION SALES_ANALYTICS".split(" "),
  ..."SALES_GOALS ACCOUNTING".split(" "),
];

test("old module lists grow, and nothing of it is sent", async () => {
  const store = testTenant({ activeModules: ["POS", "AUDIT_HUB", "CRM"] });
  // Two stores must stay as they are: one that has no list at all and one whose list is empty.
  const { activeModules: _, ...unlisted } = testTenant({ id: "unlisted" });
  await db.tenants.bulkAdd([store, unlisted, testTenant({ id: "empty", activeModules: [] })]);
  // Records the store as already synchronized, so that the test can see whether the migration
  // carries this state along.
  await db.syncState.add(syncStateFromEnvelope(envelopeOf("tenants", store.id, { ...store })));

  await start();

  const updated = await db.tenants.get(store.id);
  const added = newModules.filter((module) => module !== "AUDIT_HUB");
  // The three old entries keep their places. Of the seven new modules AUDIT_HUB is already there,
  // so six follow, and FIADOS comes last because its step runs after the other.
  expect(updated?.activeModules).toEqual(["POS", "AUDIT_HUB", "CRM", ...added, "FIADOS"]);
  // The stored hash matches the grown record, so the change does not look like an edit made on
  // this device.
  expect((await db.syncState.toArray())[0]?.hash).toBe(stableHash(updated));
  expect(await db.tenants.get("unlisted")).toEqual(unlisted);
  expect((await db.tenants.get("empty"))?.activeModules).toEqual([]);
});

test("old products get today's categories and whole centimos", async () => {
  // This product has an old category name, no cost price and, below, a price of 2.555, which ends
  // as 2.56.
  const { costPrice: _, ...costless } = testProduct({ id: "eggs", category: "Lacteos & Huevos" });
  const good = testProduct({ id: "good" });
  await db.products.bulkAdd([
    { ...costless, price: 2.555 } as Product,
    testProduct({ id: "text", price: "3.5" as unknown as number }),
    testProduct({ id: "broken", price: "gratis" as unknown as number }),
    good,
  ]);

  await start();

  const eggs = await db.products.get("eggs");
  expect(eggs).toMatchObject({ category: "Lácteos", price: 2.56, costPrice: 0 });
  // A repaired product gets a new updatedAt. One that needed nothing, like "good", is not touched.
  expect(eggs?.updatedAt).not.toBe(good.updatedAt);
  expect(await db.products.get("text")).toMatchObject({ price: 3.5 });
  // Text that holds a number is converted, but a price that cannot be read as one is left
  // standing.
  expect(await db.products.get("broken")).toMatchObject({ price: "gratis" });
  expect(await db.products.get("good")).toEqual(good);
});

test("no password or PIN stays readable, and weak ones of administrators are gone", async () => {
  const strong = await createPasswordHash("fuerte");
  const weak = await createPasswordHash("debil", 100_000);
  const old = (fields: object) => ({ ...testUser(), ...fields }) as User;
  // An administrator's weak hash goes and a strong one stays. Anyone else keeps a weak hash, and a
  // readable password beside it is dropped, not hashed. Only "d", who has no password hash yet,
  // gets one made from the readable password. The last person loses even a strong hash, so there
  // it is the id that decides.
  await db.users.bulkAdd([
    old({ id: "a", role: "ADMIN", ...weak }),
    old({ id: "b", role: "ADMIN", ...strong }),
    old({ id: "c", ...weak, password: "otra" }),
    old({ id: "d", password: "clave", pin: "1234", pinHash: "x", pinSalt: "y" }),
    old({ id: "user-cajero-001", ...strong, password: "123" }),
  ]);

  await start();

  expect(await db.users.toArray()).toEqual([
    old({ id: "a", role: "ADMIN" }),
    old({ id: "b", role: "ADMIN", ...strong }),
    old({ id: "c", ...weak }),
    expect.objectContaining({ id: "d", salt: expect.stringMatching(/^[0-9a-f]{32}$/) }),
    old({ id: "user-cajero-001" }),
  ]);
  const converted = (await db.users.get("d")) as User;
  expect(Object.keys(converted)).not.toEqual(expect.arrayContaining(["password", "pin"]));
  expect(await verifyPassword("clave", converted)).toBe(true);

  // The revocation already has its marker and is skipped this time. The PIN still goes, because
  // readable secrets are removed at each start.
  await db.users.add(old({ id: "e", pin: "1234" }));
  await start();
  expect(await db.users.get("e")).toEqual(old({ id: "e" }));
});

test("demo data comes when asked for, and emptied demo stores fill up again", async () => {
  await start(true);
  const counts = async () => [
    await db.tenants.count(),
    await db.products.count(),
    await db.rawMaterials.count(),
    await db.recipes.count(),
    await db.table("recipeIngredients").count(),
    await db.customers.count(),
  ];
  expect(await counts()).toEqual([4, 6 + 5 + 5 + 7, 18, 3, 11, 13]);

  await db.products.clear();
  // Demo data is not asked for here, but demo stores are present, so their lists are loaded
  // anyway. Of the 23 products 17 return; the other six come only on request. The remaining counts
  // are unchanged, so nothing was added twice.
  await start();
  expect(await counts()).toEqual([4, 5 + 5 + 7, 18, 3, 11, 13]);
});

test("calls during a start share it; after a failure the next one tries again", async () => {
  // Without demo data the normalization is the first to read all products, so the run breaks
  // there, after the module steps are done.
  const failure = vi.spyOn(db.products, "toArray").mockRejectedValueOnce(new Error("disk"));
  const first = start();
  // The second call joins the run under way, and its wish for demo data is not met.
  expect(start(true)).toBe(first);
  await expect(first).rejects.toThrow("disk");
  // A marker is written only once its change has succeeded. The finished module step keeps its own
  // and is not repeated by the next start.
  expect(await db.appMeta.get("migrate:product-normalization:v1")).toBeUndefined();
  expect(await db.appMeta.get("migrate:core-modules:v1")).toBeDefined();

  failure.mockRestore();
  await start();
  expect(await db.appMeta.get("migrate:product-normalization:v1")).toBeDefined();
});
