/*
 * Runs the real deletion against a test database that holds a business, its branch and an
 * unrelated business. Fakes stand in for the download, the handing over of the file and the
 * backend call, and they note what reaches them. A test seeds with `openBusiness`, starts the
 * deletion with `remove`, then compares the delivered file, the backend calls and the rows that
 * are left.
 */
import { expect, test } from "vitest";
import { UserService } from "#admin/staff/userService";
import { TenantService } from "#admin/stores/tenantService";
import { testProduct, testSale, testStoreId, testTenant, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import type { DeliveryOutcome, FileToDeliver } from "../host/saveOrShareFile";
import { deleteTenantWithBackup } from "./deleteTenantWithBackup";
import type { TenantBackup } from "./tenantBackup";

const photo = "data:image/webp;base64,UklGRg";

async function openBusiness({ outcome = "downloaded" as DeliveryOutcome, backendError = "" } = {}) {
  const db = openTestDatabase();
  await db.tenants.bulkAdd([
    testTenant({ tradeName: "Mi Tienda & Cía", voidCodeSecret: "ab12" }),
    testTenant({ id: "branch", parentTenantId: testStoreId }),
    testTenant({ id: "other" }),
  ]);
  const hash = { passwordHash: "hash", salt: "600000$salt" };
  await db.users.bulkAdd([
    testUser(hash),
    testUser({ id: "boss", role: "ADMIN", ...hash }),
    testUser({ id: "stranger", tenantId: "other" }),
  ]);
  await db.products.add(testProduct({ imageUrl: photo }));
  const calls: string[] = [];
  const files: FileToDeliver[] = [];
  const remove = () =>
    deleteTenantWithBackup(testStoreId, db, new TenantService(db, new UserService(db)), {
      // What only the cloud had is here before the file is made.
      bringDown: async () => {
        // The branch's sale exists only from this step on, so finding `sales` in the backup proves
        // that the file is built after the download.
        await db.sales.put(testSale({ tenantId: "branch" }));
      },
      deliver: async (file) => {
        files.push(file);
        return outcome;
      },
      callBackend: async (procedure, parameters) => {
        // Noted before the throw below, so a refused call still counts as one.
        calls.push(`${procedure} ${parameters.p_tenant_id}`);
        if (backendError) throw new Error(backendError);
        return null;
      },
    });
  return { db, remove, calls, files };
}

test("a business goes only after its whole backup was handed over", async () => {
  const { db, remove, calls, files } = await openBusiness();
  await remove();

  expect(calls).toEqual([`close_store ${testStoreId}`]);
  expect((await db.tenants.toArray()).map(({ id }) => id)).toEqual(["other"]);
  // A run of characters outside letters, digits, `_` and `-` becomes one hyphen: " & " gives one,
  // and so does "í".
  expect(files[0]?.filename).toMatch(/^respaldo-Mi-Tienda-C-a-\d{4}-\d\d-\d\d\.json$/);
  const backup = JSON.parse(String(files[0]?.content)) as TenantBackup;
  expect(backup.tenantIds).toEqual([testStoreId, "branch"]);
  expect(Object.keys(backup.records)).toEqual(["products", "sales", "users", "tenants"]);
  expect(backup.records.products).toMatchObject([{ imageUrl: photo }]);
  // The photo went into the file as the product's `imageUrl`, and its own row goes with the
  // business.
  expect(await db.photos.count()).toBe(0);
  expect(backup.records.users).toMatchObject([{ id: "boss" }, { id: "user-1" }]);
  // In the order checked above: the ADMIN's password hash stays out of the file, while that of
  // `user-1` travels.
  expect(backup.records.users?.map((user) => "passwordHash" in user)).toEqual([false, true]);
  expect(JSON.stringify(backup)).not.toContain("ab12");
});

// The last number counts backend calls: 0 when the file was not handed over, 1 when the refusal
// came after it.
test.each<[string, Parameters<typeof openBusiness>[0], string, number]>([
  ["the share sheet is closed", { outcome: "cancelled" }, "No se guardó el respaldo", 0],
  ["no file can be saved here", { outcome: "unsupported" }, "No se guardó el respaldo", 0],
  ["the backend refuses", { backendError: "Tiene ventas sin declarar." }, "sin declarar", 1],
])("everything stays when %s", async (_case, settings, message, backendCalls) => {
  const { db, remove, calls } = await openBusiness(settings);
  await expect(remove()).rejects.toThrow(message);
  expect(calls).toHaveLength(backendCalls);
  // All three tenants remain, and the one sale is what the download brought: a failed deletion
  // doesn't take that back.
  expect([await db.tenants.count(), await db.sales.count()]).toEqual([3, 1]);
});
