/*
 * Checks how a factura that arrives after the goods is added to receipts already stored, against a
 * running backend and tills that sync with it. The first test adds one factura to several
 * deliveries and follows it to a second device; the second goes through the refusals. Both start
 * from openStore, which creates a business of its own, so they share the backend but not their
 * data.
 */
import { expect, test } from "vitest";
import { runningBackend } from "../../../testing/backend/runningBackends";
import { testProduct, testReceipt } from "../../../testing/records";
import { openTill, type TestTill } from "../../../testing/sync/testTill";
import { registerPurchaseReceipt } from "../reception/registerPurchaseReceipt";
import { addSupplierInvoice, type EnteredInvoice } from "./addSupplierInvoice";

const backend = await runningBackend();
const date = new Date().toISOString().slice(0, 10);

/** Twice the same rice with a guía, from a supplier whose RUC only the list of suppliers knows. */
async function openStore() {
  const [storeId = ""] = await backend.addBusiness();
  const till = await openTill(backend, storeId);
  await till.sync();
  // The number of each delivery is also its id, so the tests can name a receipt by its guía.
  const delivery = (id: string, fields = {}) =>
    testReceipt({ id, tenantId: storeId, supplierId: "andina", invoiceNumber: id, ...fields });
  await till.db.purchaseReceipts.bulkAdd([
    delivery("GR-1"),
    delivery("GR-2", { createdAt: "2026-08-02T13:00:00.000Z" }),
  ]);
  await till.db.products.add(testProduct({ id: "rice", tenantId: storeId, currentStock: 24 }));
  await till.db.suppliers.add({
    ...{ id: "andina", tenantId: storeId, legalName: "Los Andes", normalizedName: "los andes" },
    ...{ ruc: "20100070970", active: true, createdAt: date, updatedAt: date },
  });
  // The number is typed with spaces and a small letter on purpose: it has to be stored as F001-9.
  const add = (receiptId: string, fields: Partial<EnteredInvoice> = {}) =>
    addSupplierInvoice(till.db, receiptId, storeId, {
      ...{ number: " f001-9 ", date, total: 118 },
      ...fields,
    });
  return { storeId, till, add };
}

const invoiceOn = async ({ db }: TestTill, id: string) =>
  (await db.purchaseReceipts.get(id))?.invoice;

test("the factura of two deliveries joins both, counts once, and reaches the other devices", async () => {
  const { storeId, till, add } = await openStore();
  await till.sync();
  expect(await add("GR-1", { igv: 18 })).toBe(
    "Factura F001-9 agregada a la compra GR-1. El stock no cambia.",
  );
  await add("GR-2");
  const first = await invoiceOn(till, "GR-1");
  expect(first).toMatchObject({ number: "F001-9", date, total: 118, igv: 18, ruc: "20100070970" });
  // The second delivery gets the same factura with a total of 0 and no IGV, so the two add up to
  // 118 + 0 = 118. It also takes over the moment at which the factura was first entered.
  expect(await invoiceOn(till, "GR-2")).toEqual({
    ...{ number: "F001-9", date, total: 0, ruc: "20100070970", enteredAt: first?.enteredAt },
  });
  expect(await till.db.products.get("rice")).toMatchObject({ currentStock: 24 });

  // Goods received later under a factura already entered. F001-000009 counts as the same number as
  // F001-9, so its invoice total is 0 too, though it keeps its own spelling.
  await registerPurchaseReceipt(till.db, {
    ...{ id: "rest", effectiveTenantId: storeId, supplierId: "andina", supplierName: "Los Andes" },
    ...{ invoiceNumber: "F001-000009", currentItems: testReceipt().items, invoiceTotal: 24 },
  });
  expect(await invoiceOn(till, "rest")).toMatchObject({
    ...{ number: "F001-000009", total: 0, enteredAt: first?.enteredAt },
  });
  // The worth of this delivery's own goods stays on the receipt.
  expect(await till.db.purchaseReceipts.get("rest")).toMatchObject({ totalAmount: 24 });

  await till.sync();
  // A second till of the same store, which gets the receipts through its sync.
  const other = await openTill(backend, storeId);
  await other.sync();
  expect(await invoiceOn(other, "GR-1")).toEqual(first);
});

test("what can't be declared isn't taken", async () => {
  const { till, add } = await openStore();
  // Each case changes one field of an otherwise valid factura, so the message belongs to that
  // field.
  const refusals: [Partial<EnteredInvoice>, string][] = [
    [{ number: "GR-77" }, "Escribe el número de la factura, por ejemplo F001-000104."],
    [{ total: 0 }, "Escribe el total de la factura."],
    [{ date: "2016-12-01" }, "Revisa la fecha del documento."],
  ];
  for (const [fields, problem] of refusals)
    await expect(add("GR-1", fields)).rejects.toThrow(problem);
  // None of the refused attempts left anything on the receipt.
  expect(await invoiceOn(till, "GR-1")).toBeUndefined();

  await add("GR-1");
  await expect(add("GR-1", { number: "F001-10" })).rejects.toThrow(
    "Esta compra ya tiene la factura F001-9.",
  );
  // GR-1 has brought in the factura with 118, so a different total for the same number is refused.
  await expect(add("GR-2", { total: 59 })).rejects.toThrow(
    "De la factura F001-9 ya entraron S/ 118.00: escribe su total completo.",
  );
  // The RUC is read from the supplier's row, so emptying it there is enough for a refusal.
  await till.db.suppliers.update("andina", { ruc: "" });
  await expect(add("GR-2", { number: "F001-10" })).rejects.toThrow(
    "Falta el RUC de Los Andes: escríbelo en Proveedores.",
  );
});
