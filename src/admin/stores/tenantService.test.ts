/*
 * Exercises the founding of businesses and branches, the summaries, the deletion of a chain and
 * the saving of settings against a test database. Each test stores the records it needs, calls the
 * service or deleteTenantChain and then reads the tables back. Several tests also check that a
 * refused operation leaves nothing behind.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Product } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import { syncedEntities } from "#core/db/syncedEntities";
import {
  testProduct,
  testSale,
  testSaleItem,
  testShift,
  testStoreId,
  testTenant,
  testUser,
} from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { demoBakeryProducts, demoRawMaterials } from "../demo/demoBakeryProducts";
import { demoBakeryId } from "../demo/demoStoreIds";
import { UserService } from "../staff/userService";
import { deleteTenantChain } from "./deleteTenantChain";
import { assertNotProtectedTenant } from "./protectedCompany";
import { emailTakenMessage, TenantService } from "./tenantService";

let db: LocalDatabase;
let tenants: TenantService;
// The service and its UserService work on the same database as the tests, so what either of them
// writes can be read back directly.
beforeEach(() => {
  db = openTestDatabase();
  tenants = new TenantService(db, new UserService(db));
});

/**
 * The given fields come last, so a test can override even the parent.
 */
const branch = (id: string, fields: Partial<Tenant> = {}) =>
  testTenant({ id, parentTenantId: testStoreId, ...fields });

/**
 * Belongs to "new", the id that the tests give to the business or branch being opened.
 */
const newAdmin = testUser({ id: "new-admin", role: "ADMIN", tenantId: "new" });

// Each row holds the line of business, the number of products expected and the stock of the first
// one by barcode.
test.each<[Tenant["businessType"], number, number | undefined]>([
  ["FERRETERIA", 7, 250],
  ["MECANICA", 55, 0],
  ["GENERAL", 45, 0],
  ["BODEGA", 100, 0],
  ["PANADERIA", 6, 120],
])("a new %s starts with %i products", async (businessType, count, firstStock) => {
  // The demo bakery's records are there for each row, so the other lines of business also show
  // that they take no raw materials from it.
  await db.products.bulkAdd(demoBakeryProducts(demoBakeryId));
  await db.rawMaterials.bulkAdd(demoRawMaterials(demoBakeryId));

  const all = await tenants.createTenant(
    testTenant({ id: "new", ...(businessType && { businessType }) }),
    newAdmin,
    true,
  );

  expect(all.map((tenant) => tenant.id)).toEqual(["new"]);
  expect(await db.users.get("new-admin")).toEqual(newAdmin);
  // Sorted so that the first product is a fixed one, whatever ids the copies got.
  const products = await db.products.where({ tenantId: "new" }).sortBy("barcode");
  expect(products).toHaveLength(count);
  expect(products[0]?.currentStock).toBe(firstStock);
  const materials = await db.rawMaterials.where({ tenantId: "new" }).count();
  expect(materials).toBe(businessType === "PANADERIA" ? 10 : 0);
});

test("a bakery starts with the same products where the demo bakery isn't on the device", async () => {
  await tenants.createTenant(testTenant({ id: "new" }), newAdmin, true);
  expect(await db.products.where({ tenantId: "new" }).count()).toBe(6);
  // The new business is the one store there: filling its catalogue must not create the demo bakery
  // as a side effect.
  expect(await db.tenants.count()).toBe(1);
});

test("an address that somebody has founds no second business", async () => {
  await db.users.add(testUser({ email: "rosa@sanmartin.pe" }));
  // Differs from the stored address in capitals and a leading space, so the comparison has to
  // disregard both.
  const admin = { ...newAdmin, email: " Rosa@SanMartin.pe" };
  const creation = tenants.createTenant(testTenant({ id: "new" }), admin, true);
  await expect(creation).rejects.toThrow(emailTakenMessage);
  expect(await db.tenants.count()).toBe(0);
});

test("a business or branch without its administrator is none", async () => {
  // The id is taken while the address below is a new one, so it isn't the rule about addresses
  // that stops these two attempts.
  await db.users.add(newAdmin);
  const admin = { ...newAdmin, email: "other@sanmartin.pe" };
  await expect(tenants.createTenant(testTenant({ id: "new" }), admin, true)).rejects.toThrow();
  const opening = tenants.createBranchStore({
    newBranchTenant: branch("new"),
    adminUser: admin,
    catalogOption: "CLEAN",
    parentTenantId: testStoreId,
  });
  await expect(opening).rejects.toThrow();
  // The store must not outlive the failure to add its administrator, neither for a business nor
  // for a branch.
  expect(await db.tenants.count()).toBe(0);
});

/**
 * One component is a product that the test adds; "gone" has no record, so there is no copy it
 * could point to.
 */
const combo = testProduct({
  id: "breakfast",
  combo: {
    type: "VIRTUAL",
    sku: "C-1",
    isActive: true,
    createdBy: "user-1",
    validFrom: null,
    validTo: null,
    components: [
      { productId: "bread", quantity: 2 },
      { productId: "gone", quantity: 1 },
    ],
  },
});

const openBranch = (catalogOption: "COPY_ZERO_STOCK" | "CLEAN", parentTenantId = testStoreId) =>
  tenants.createBranchStore({
    newBranchTenant: branch("new"),
    adminUser: newAdmin,
    catalogOption,
    parentTenantId,
  });

test("a branch's combos hold its own products, and nothing is in stock yet", async () => {
  const bread = testProduct({ id: "bread", name: "Pan", openingStock: 10 });
  // The product of "foreign" must not be copied, which is why two copies are expected and not
  // three.
  await db.products.bulkAdd([combo, bread, testProduct({ id: "x", tenantId: "foreign" })]);

  await openBranch("COPY_ZERO_STOCK");

  const copies = await db.products.where({ tenantId: "new" }).toArray();
  expect(copies).toHaveLength(2);
  // Copies get new ids, so they are looked up by name.
  const copyOf = (name: string) => copies.find((product) => product.name === name) as Product;
  const breadCopy = copyOf("Pan");
  expect(breadCopy).toMatchObject({ price: bread.price, currentStock: 0 });
  expect(breadCopy).not.toHaveProperty("openingStock");
  expect(copyOf(combo.name).combo?.components).toEqual([
    { productId: breadCopy.id, quantity: 2 },
    { productId: "gone", quantity: 1 },
  ]);
  // Copying must leave the source as it was, its opening stock included.
  expect(await db.products.get("bread")).toEqual(bread);
});

test("a branch pays the taxes of its business from the first day", async () => {
  const igvSchedule = [{ validFrom: "2026-01-01", validUntil: null, rate: "10.5" }];
  // The tax schedule is on the main store alone, and "north" is marked as a sandbox. The branch is
  // opened from "north" but must get the schedule and isSandbox false, so neither may be taken
  // from there.
  await db.tenants.bulkAdd([testTenant({ igvSchedule }), branch("north", { isSandbox: true })]);

  await openBranch("CLEAN", "north");
  expect(await db.tenants.get("new")).toMatchObject({ igvSchedule, isSandbox: false });
});

test("a branch of a business that only tries things out isn't marked as real", async () => {
  await db.tenants.add(testTenant({ isSandbox: true }));
  // The mark is removed from the input, and the stored record has to equal that input: an added
  // isSandbox of false would fail the comparison.
  const { isSandbox: _, ...newBranchTenant } = branch("new");
  const rest = { catalogOption: "CLEAN", parentTenantId: testStoreId } as const;
  await tenants.createBranchStore({ newBranchTenant, adminUser: newAdmin, ...rest });
  expect(await db.tenants.get("new")).toEqual(newBranchTenant);
});

test("the summaries count what was sold today in Lima", async () => {
  // In UTC it is already 2 July, so a day taken from UTC would give other sums. Faking Date alone
  // leaves the real timers running for the asynchronous database calls.
  vi.useFakeTimers({ now: Date.parse("2026-07-02T04:30:00.000Z"), toFake: ["Date"] }); // 23:30 in Lima
  await db.tenants.bulkAdd([testTenant(), branch("a"), branch("b"), testTenant({ id: "foreign" })]);
  const sale = (id: string, createdAt: string, fields = {}) =>
    testSale({ id, createdAt, totalAmount: 0.1, ...fields });
  // The first two sales make up today's 0.3. The third lies one millisecond before the day begins,
  // and the fourth is cancelled.
  await db.sales.bulkAdd([
    sale("midnight", "2026-07-01T05:00:00.000Z"),
    sale("evening", "2026-07-02T04:00:00.000Z", { totalAmount: 0.2 }),
    sale("yesterday", "2026-07-01T04:59:59.999Z"),
    sale("void", "2026-07-02T04:00:00.000Z", { status: "CANCELLED" }),
  ]);
  await db.products.add(testProduct());
  await db.cashShifts.bulkAdd([
    testShift({ id: "1", status: "CLOSED", cashierName: "Diego" }),
    testShift({ id: "2" }),
  ]);

  const summaries = await tenants.getChainStoreSummaries(testStoreId, "b");

  // The active store "b" comes first, and "foreign" is missing because it belongs to another
  // business.
  expect(summaries.map((summary) => summary.tenant.id)).toEqual(["b", "a", testStoreId]);
  expect(summaries[2]).toEqual({
    tenant: testTenant(),
    isActive: false,
    salesToday: 0.3,
    productCount: 1,
    hasOpenShift: true,
    activeShiftCashier: "Rosa Quispe",
  });
  expect(summaries[0]).toMatchObject({ isActive: true, salesToday: 0, hasOpenShift: false });
  const { signal } = new AbortController();
  const sumBefore = (day: string) => tenants.sumSalesBefore(day, [testStoreId, "b"], signal);
  // Before 1 July there is just yesterday's 0.1. Before 2 July it is 0.1 + 0.1 + 0.2 = 0.4, with
  // the cancelled sale left out again.
  expect(await sumBefore("2026-07-01")).toBe(0.1);
  expect(await sumBefore("2026-07-02")).toBe(0.4);
  // Counts the stores of both businesses, also when the active id matches none of them.
  expect(await tenants.getAllStoreSummaries("x")).toHaveLength(4);
  expect(await tenants.getChainStoreSummaries("", "b")).toEqual([]);
  vi.useRealTimers();
});

/**
 * Handed to deleteTenantChain in place of its default, so the tests don't depend on the
 * installation's settings.
 */
const protectedOnes = { mainTenantId: "platform", secondTenantId: "second" };

test("a deleted business takes everything with it, except the platform's own people", async () => {
  await db.tenants.bulkAdd([testTenant(), branch("a"), testTenant({ id: "foreign" })]);
  // One person for each outcome: deleted with the store, moved to the main company, left alone in
  // another business.
  await db.users.bulkAdd([
    testUser(),
    testUser({ id: "owner", role: "SUPERADMIN", tenantId: "a" }),
    testUser({ id: "neighbour", tenantId: "foreign" }),
  ]);
  await db.sales.bulkAdd([
    testSale({ tenantId: "a" }),
    testSale({ id: "s2", tenantId: "foreign" }),
  ]);
  // Sale items are deleted by way of their sale. The first belongs to a sale of branch "a" and
  // must go; "i2" hangs on a foreign sale and must stay.
  await db.saleItems.bulkAdd([testSaleItem(), testSaleItem({ id: "i2", saleId: "s2" })]);
  // Built from syncedEntities, so an entity added there is tested here without a change.
  const records = [...syncedEntities.filter((entity) => entity !== "users"), "servicePhotos"];
  for (const table of records) await db.table(table).put({ id: "any", tenantId: "a" });

  await deleteTenantChain(db, testStoreId, protectedOnes);

  expect(await db.tenants.toCollection().primaryKeys()).toEqual(["foreign"]);
  expect(await db.sales.toCollection().primaryKeys()).toEqual(["s2"]);
  expect(await db.saleItems.toCollection().primaryKeys()).toEqual(["i2"]);
  // The table's name is passed as the message, so a failure tells which table kept its row.
  for (const table of records) expect(await db.table(table).get("any"), table).toBeUndefined();
  const staff = await db.users.toArray();
  expect(staff.map((user) => [user.id, user.tenantId])).toEqual([
    ["neighbour", "foreign"],
    ["owner", "platform"],
  ]);
});

test("a branch is deleted alone, the protected company never", async () => {
  await db.tenants.bulkAdd([testTenant(), branch("a"), branch("second")]);
  // No store names "a" as its parent, so the chain is "a" alone and the main store stays.
  await deleteTenantChain(db, "a", protectedOnes);
  expect(await db.tenants.count()).toBe(2);

  await db.tenants.add(testTenant({ id: "platform" }));
  // The last id isn't protected itself, but its branch "second" is, and one protected store blocks
  // the whole chain.
  for (const id of ["platform", "second", testStoreId]) {
    const deletion = deleteTenantChain(db, id, protectedOnes);
    await expect(deletion).rejects.toThrow("Operacion bloqueada por seguridad");
  }
  expect(await db.tenants.count()).toBe(3);
});

test("where no store is protected, none is refused", async () => {
  const none = { mainTenantId: "", secondTenantId: "" };
  expect(() => assertNotProtectedTenant("", none)).not.toThrow();
  await db.tenants.add(testTenant());
  await db.users.add(testUser({ role: "SUPERADMIN" }));
  await deleteTenantChain(db, testStoreId, none);
  // With no main company to move to, the platform's owner is neither deleted nor moved.
  expect(await db.users.toArray()).toEqual([testUser({ role: "SUPERADMIN" })]);
});

test("saved settings leave what others changed, and an emptied one is removed", async () => {
  await db.tenants.add(testTenant({ appName: "San Martín", phone: "1", activeModules: ["POS"] }));
  // Written past the service, so a save that put back a whole record read earlier would lose it.
  await db.tenants.update(testStoreId, { negativeStockPolicy: "BLOCK" }); // somebody else, just now
  // A field given as undefined is removed, and one that isn't mentioned stays as stored.
  await tenants.saveTenant(testStoreId, { appName: undefined, phone: "2" });
  const saved = await db.tenants.get(testStoreId);
  expect(saved).toMatchObject({ phone: "2", negativeStockPolicy: "BLOCK", activeModules: ["POS"] });
  expect(saved).not.toHaveProperty("appName");
  expect(saved?.updatedAt).not.toBe(testTenant().updatedAt);
  // An unknown id is refused instead of creating a store.
  await expect(tenants.saveTenant("closed", { phone: "2" })).rejects.toThrow("No se encontro");
});
