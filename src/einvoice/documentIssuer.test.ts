/*
 * Checks which electronic fields a sale gets, depending on the store's record in the database, and
 * which document types a store may issue. The issuer reads the store anew at each call, so the
 * tests change the record between calls and expect the next document to follow. Updates go
 * straight into the same test database, where the result is read back.
 */
import { expect, test } from "vitest";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Tenant } from "#core/db/records/tenant";
import { testCustomer, testSale, testStoreId, testTenant } from "../../testing/records";
import { openTestDatabase } from "../../testing/testDatabase";
import { allowedDocumentTypes, defaultDocumentType } from "./billingModeRules";
import { DocumentIssuer } from "./documentIssuer";

const issuerFor = (db: LocalDatabase) =>
  new DocumentIssuer(db, {
    updateSale: async (saleId, patch) => {
      await db.sales.update(saleId, patch);
    },
  });

test("a live store's documents are real, whatever the screen knew of the store", async () => {
  const db = openTestDatabase();
  const issuer = issuerFor(db);
  // The database has no store yet, so an empty one takes its place and the sale becomes a
  // demonstration.
  const demonstration = await issuer.issueDocument(testSale());
  expect(demonstration).toMatchObject({ sunatStatus: "ACEPTADO", isSimulation: true });

  await db.tenants.add(testTenant({ id: testStoreId, sunatBillingMode: "LIVE" }));
  // The whole sale is compared, so a live document outside BETA must not carry the test mark, nor
  // any hash or XML.
  expect(await issuer.issueDocument(testSale())).toEqual(
    testSale({ sunatStatus: "PENDIENTE_ENVIO", isSimulation: false }),
  );
  const note = testSale({ documentType: "NOTA_VENTA" });
  // A sales note comes back as the very same object, even in a live store.
  expect(await issuer.issueDocument(note)).toBe(note);

  await db.tenants.update(testStoreId, { sunatEnvironment: "BETA" });
  expect(await issuer.issueDocument(testSale())).toMatchObject({ isTestDocument: true });
});

test("a demonstration names the chosen customer", async () => {
  const db = openTestDatabase();
  await db.customers.add(testCustomer());
  // The sale holds just the id; the name in the XML was looked up in the customers table.
  const sale = await issuerFor(db).issueDocument(testSale({ customerId: "customer-1" }));
  expect(sale.xmlContent).toContain("<![CDATA[María Flores]]>");
});

test("a stored sale gets its demonstration only where a store issues them", async () => {
  const db = openTestDatabase();
  await db.sales.add(testSale({ documentType: "NOTA_VENTA" }));
  await db.tenants.add(testTenant({ isSandbox: false }));
  const again = async () => {
    // Read again each time, so the second attempt starts from what the first one left behind.
    const sale = await db.sales.get("sale-1");
    if (sale) await issuerFor(db).issueDemonstration(sale);
  };
  await expect(again()).rejects.toThrow("No se encontro la empresa para emitir el comprobante");
  // The store is checked before anything is made or written, so a refusal leaves the sale as it
  // was.
  expect(await db.sales.get("sale-1")).not.toHaveProperty("sunatStatus");

  await db.tenants.update(testStoreId, { isSandbox: true });
  await again();
  expect(await db.sales.get("sale-1")).toMatchObject({
    isSimulation: true,
    sunatStatus: "ACEPTADO",
  });
});

const electronic = ["BOLETA", "FACTURA", "NOTA_VENTA"];
test.each<[string, Partial<Tenant> | null, readonly string[]]>([
  ["that isn't loaded yet", null, electronic],
  ["that only tries things out", { isSandbox: true }, electronic],
  ["that is live", { isSandbox: false, sunatBillingMode: "LIVE" }, electronic],
  ["that is real but not live", { isSandbox: false }, ["NOTA_VENTA"]],
])("a store %s", (_case, store, types) => {
  expect(allowedDocumentTypes(store)).toEqual(types);
  // The wish for a FACTURA is granted where the list has it, at index 1. The list of a store that
  // is real but not live has one entry, so index 1 is empty and the sales note is expected
  // instead.
  expect(defaultDocumentType(store, "FACTURA")).toBe(types.at(1) ?? "NOTA_VENTA");
});
