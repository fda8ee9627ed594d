/*
 * Runs SupplierService against a test database, so that its transactions, ids and stored records
 * are checked together. Each test opens its own service and follows one story: storing and
 * editing, refusing duplicates, resolving names from receipts, and the first filling of the
 * directory. Steps within a test build on the records that earlier steps left behind.
 */
import { expect, test } from "vitest";
import type { Supplier } from "#core/db/records/supplier";
import { testTenant } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { SupplierService } from "./supplierService";

const business = "root";
const ruc = "10000000006";

/**
 * The service asks for the access each time through the closure, so a test can change isReadOnly
 * on the returned object while the service is in use.
 */
function openSuppliers(access = { isReadOnly: false }) {
  const db = openTestDatabase();
  const suppliers = new SupplierService(db, () => access.isReadOnly);
  return { db, suppliers, access };
}

/**
 * Takes the record itself as what the form showed at opening, so every difference in the input
 * counts as a change by the user.
 */
const editOf = (supplier: Supplier) => ({ id: supplier.id, opened: supplier });

test("a supplier is stored clean, and an edit saves only what was changed", async () => {
  const { db, suppliers } = openSuppliers();
  const saved = await suppliers.save(business, {
    legalName: "  Comercial   Andina SAC ",
    ruc: "10 000000006",
    whatsapp: "+51 987 654 321",
    email: " Ventas@Andina.PE ",
    visitDays: [5, 1, 5],
    notes: " Paga\nel lunes ",
    address: "  ",
    creditDays: undefined,
  });
  // The creation time comes from the clock and is taken from the result. That updatedAt equals it
  // shows that one reading of the clock serves both. Visit days lose duplicates and are sorted: 5,
  // 1, 5 becomes 1, 5.
  expect(saved).toEqual({
    tenantId: business,
    legalName: "Comercial Andina SAC",
    ruc,
    whatsapp: "987654321",
    email: "ventas@andina.pe",
    visitDays: [1, 5],
    notes: "Paga\nel lunes",
    normalizedName: "comercial andina",
    active: true,
    createdAt: saved.createdAt,
    updatedAt: saved.createdAt,
    id: saved.id,
  });

  // While the form is open, another device sends a new number.
  await suppliers.setActive(business, saved.id, false);
  await db.suppliers.update(saved.id, { whatsapp: "912345678" });
  // The form still holds the old number 987654321. As that equals what was opened, it isn't a
  // change, and the stored 912345678 survives. The emptied RUC is a change and removes the stored
  // one.
  const form = { ...saved, legalName: "Andina", ruc: "" };
  const edited = await suppliers.save(business, form, { id: saved.id, opened: saved });
  // Looks at the keys because toMatchObject says nothing about a property that is left over.
  expect(Object.keys(edited)).not.toContain("ruc");
  const kept = { id: saved.id, active: false, createdAt: saved.createdAt, whatsapp: "912345678" };
  expect(edited).toMatchObject({ ...kept, legalName: "Andina" });
  expect(await suppliers.list(business)).toEqual([edited]);
});

test("nobody is in the directory twice, and other businesses' suppliers stay untouched", async () => {
  const { db, suppliers } = openSuppliers();
  const andina = await suppliers.save(business, { legalName: "Comercial Andína", ruc });
  const refused = "Ya existe el proveedor Comercial Andína.";
  await expect(suppliers.save(business, { legalName: "COMERCIAL ANDINA SAC" })).rejects.toThrow(
    refused,
  );
  // The same name is accepted here, since both sides have a valid RUC and the two differ.
  await suppliers.save(business, { legalName: "Comercial Andina", ruc: "20100047218" });

  const unknown = "El proveedor no existe en este negocio.";
  await expect(suppliers.save("other", { legalName: "Ana" }, editOf(andina))).rejects.toThrow(
    unknown,
  );
  // setActive reads by id alone, across businesses, so only the comparison of the tenant keeps
  // this record from being changed.
  await expect(suppliers.setActive("other", andina.id, false)).rejects.toThrow(unknown);
  await expect(suppliers.save(business, { legalName: " " })).rejects.toThrow(
    "Escribe la razón social.",
  );
  await expect(suppliers.save(" ", { legalName: "Ana" })).rejects.toThrow(
    "no hay una tienda activa",
  );
  // Only the two accepted saves left a record.
  expect(await db.suppliers.count()).toBe(2);
});

test("a name from a receipt finds its supplier, completes it or creates it", async () => {
  const { db, suppliers } = openSuppliers();
  const created = await suppliers.ensure(business, { name: "Molinos del Sur" });
  expect(await suppliers.ensure(business, { name: "MOLINOS DEL SUR SAC", ruc: "123" })).toEqual(
    created,
  );

  const completed = await suppliers.ensure(business, { name: "Molinos del Sur", ruc });
  // The RUC is added to the record under its old id, though an id derived now would come from the
  // RUC.
  expect(completed).toMatchObject({ id: created.id, ruc });
  await expect(suppliers.ensure(business, { name: " . " })).rejects.toThrow(
    "Escribe el nombre del proveedor.",
  );

  // Renamed, it keeps its id: who takes over the old name gets another one.
  await suppliers.save(business, { legalName: "Molinos Perú", ruc }, editOf(created));
  // No supplier has this name any more, but the id derived from it is still held by the renamed
  // one, so a random id is used.
  const successor = await suppliers.ensure(business, { name: "Molinos del Sur" });
  expect(successor.id).not.toBe(created.id);
  expect(await db.suppliers.count()).toBe(2);
});

test("the directory begins once with the suppliers of all stores, but never for somebody who only looks", async () => {
  const { db, suppliers, access } = openSuppliers({ isReadOnly: true });
  await db.tenants.bulkAdd([
    testTenant({ id: business }),
    testTenant({ id: "branch", parentTenantId: business }),
    testTenant({ id: "stranger" }),
  ]);
  // The id doubles as creation time, which gives the receipts a fixed order.
  const receipt = (id: string, tenantId: string) =>
    db.table("purchaseReceipts").add({ id, tenantId, supplierName: `De ${id}`, createdAt: id });
  await receipt("1", business);
  await receipt("2", "branch");
  await receipt("3", "stranger");
  // Every call goes through list and may therefore seed. The names are sorted because the
  // directory comes in the order of its hashed ids.
  const names = async () =>
    (await suppliers.list(business)).map(({ legalName }) => legalName).sort();

  // Nothing is seeded and no marker is written, so the next call with write access can still begin
  // the directory.
  expect(await names()).toEqual([]);
  access.isReadOnly = false;
  expect(await names()).toEqual(["De 1", "De 2"]);
  expect((await db.appMeta.get("suppliers:seeded:root"))?.value).toBe("2");
  await receipt("4", business);
  // The marker exists by now, so receipt 4 is no longer read and "De 4" doesn't appear.
  expect(await names()).toEqual(["De 1", "De 2"]);
});
