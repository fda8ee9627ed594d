/*
 * Runs downloadBusiness against a real test backend and a local till database. First a download is
 * cut off halfway and must leave only the listed store, then the same business is downloaded
 * whole, and once more after a product was added.
 */
import { expect, test } from "vitest";
import { getDownloadProgress } from "#core/sync/downloadProgress";
import { countPendingChanges } from "#core/sync/pushPlan";
import { runningBackend } from "../../testing/backend/runningBackends";
import { testProduct } from "../../testing/records";
import { openTill } from "../../testing/sync/testTill";
import { downloadBusiness } from "./downloadBusiness";
import { mergePlatformTenants } from "./platformDirectory";

const backend = await runningBackend();

test("a business opens only whole and current; half a download leaves just its name on the list", async () => {
  const [storeId = ""] = await backend.addBusiness();
  const product = (id: string) => ({
    ...testProduct({ id: `${storeId}-${id}`, tenantId: storeId }),
  });
  await backend.addRecord(storeId, "products", product("pan"));
  const till = await openTill(backend, storeId);
  const { db } = till;
  await mergePlatformTenants(db, [{ id: storeId, tradeName: "Sol" }], "own");

  // Something of it has to be read again, and by then the connection is gone.
  const rename = (from: string, to: string) =>
    backend.database.query(
      "update sync_records set data = data || jsonb_build_object('id', $2::text) where id = $1",
      [`${storeId}-${from}`, `${storeId}-${to}`],
    );
  // The second record now carries the id of "pan" in its data, so the two clash.
  await backend.addRecord(storeId, "products", product("queso"));
  await rename("queso", "pan");
  // Requests fail only once a product is stored locally, which places the break in the middle of
  // the download.
  till.beforeRequest = async () => {
    if ((await db.products.count()) > 0) throw new TypeError("Failed to fetch");
  };
  await expect(downloadBusiness(storeId, db)).rejects.toThrow("Sin conexión con la nube.");
  expect(getDownloadProgress().status).toBe("IDLE");
  expect(await db.products.count()).toBe(0);
  expect(await db.tenants.get(storeId)).toBeDefined();
  // Putting the store back on the list must not count as a change to upload.
  expect(await countPendingChanges([storeId], db)).toBe(0);

  till.beforeRequest = async () => {};
  // Gives the record its own id back, which ends the clash.
  await rename("queso", "queso");
  await downloadBusiness(storeId, db);
  await backend.addRecord(storeId, "products", product("torta"));
  await downloadBusiness(storeId, db);
  // "pan", "queso" and "torta": the last was added after the business had been downloaded, so
  // opening it again has to fetch what is new.
  expect(await db.products.count()).toBe(3);
});
