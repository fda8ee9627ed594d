/*
 * Checks that devices of one business end up with the same suppliers, whether these were created
 * apart or derived from old receipts. Each test adds its own business to one shared backend, opens
 * tills with separate databases, and works on them through SupplierService. Nothing passes between
 * tills until they sync, so the places where sync is called, and in which order, are part of each
 * scenario.
 */
import { expect, test } from "vitest";
import { runningBackend } from "../../../testing/backend/runningBackends";
import { testReceipt } from "../../../testing/records";
import { openTill, type TestTill } from "../../../testing/sync/testTill";
import { SupplierService } from "./supplierService";

const backend = await runningBackend();
const ruc = "10000000006";

const suppliersOf = ({ db }: TestTill) => new SupplierService(db, () => false);

async function syncAll(tills: readonly TestTill[]): Promise<void> {
  // One round isn't enough: the first till syncs before the others have sent anything and sees
  // their changes only in round two. The third carries whatever it changed in answer.
  for (let round = 0; round < 3; round++) {
    for (const till of tills) expect(await till.sync()).toMatchObject({ success: true });
  }
}

test("a supplier that two devices created without connection is one, and both know the same of it", async () => {
  const [businessId = ""] = await backend.addBusiness();
  const a = await openTill(backend, businessId);
  const b = await openTill(backend, businessId);
  await syncAll([a, b]);

  // No sync happens between these four writes, so each till creates both suppliers on its own. The
  // first pair agrees only by name, apart from case, accent and company form; the second has
  // different names but the same RUC. Four writes must end as two suppliers.
  await suppliersOf(a).save(businessId, { legalName: "Distribuidora López S.A.C." });
  await suppliersOf(b).ensure(businessId, { name: "DISTRIBUIDORA LOPEZ" });
  const andina = { legalName: "Comercial Andina", ruc, whatsapp: "987654321" };
  await suppliersOf(b).save(businessId, andina);
  await suppliersOf(a).ensure(businessId, { name: "Andina", ruc });
  await syncAll([a, b]);

  const known = await suppliersOf(a).list(businessId);
  expect(known).toHaveLength(2);
  // Whole records are compared, so the tills must agree on every field and on the order, not just
  // on the count.
  expect(await suppliersOf(b).list(businessId)).toEqual(known);
});

test("a renamed supplier doesn't come back when a new device reads the old receipts", async () => {
  const [businessId = ""] = await backend.addBusiness();
  const first = await openTill(backend, businessId);
  await first.sync();
  const receipt = (id: string, supplierName: string, supplierRuc = "") =>
    testReceipt({ id: `${businessId}-${id}`, tenantId: businessId, supplierName, supplierRuc });
  // Written straight to the database, with no supplier saved, so those listed next come from the
  // receipts. "Acme" and "ACME SAC" have to become one supplier, which leaves two to rename.
  await first.db.purchaseReceipts.bulkAdd([
    receipt("1", "Acme"),
    receipt("2", "ACME SAC", ruc),
    receipt("3", "Mercado Central"),
  ]);
  for (const supplier of await suppliersOf(first).list(businessId)) {
    // Whatever isn't "ACME SAC" becomes "Puesto 21", so a leftover "Acme" would show up below as a
    // second "Puesto 21".
    const legalName = supplier.legalName === "ACME SAC" ? "Los Andes" : "Puesto 21";
    const opened = { id: supplier.id, opened: supplier };
    await suppliersOf(first).save(businessId, { ...supplier, legalName }, opened);
  }
  await first.sync();

  // Opened only after the renames were sent, so it receives the old receipts together with the
  // renamed suppliers. The old names in those receipts must not create suppliers again.
  const second = await openTill(backend, businessId);
  await second.sync();
  const known = await suppliersOf(second).list(businessId);
  expect(known.map(({ legalName }) => legalName).sort()).toEqual(["Los Andes", "Puesto 21"]);
  // The new device goes first, so that anything it had wrongly created would reach the first till
  // and break the comparison.
  await syncAll([second, first]);
  expect(await suppliersOf(first).list(businessId)).toEqual(known);
});
