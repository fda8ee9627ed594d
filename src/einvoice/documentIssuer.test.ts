import { expect, test } from "vitest";
import type { Tenant } from "#core/db/records/tenant";
import { testCustomer, testSale, testStoreId, testTenant } from "../../testing/records";
import { openTestDatabase } from "../../testing/testDatabase";
import { allowedDocumentTypes, defaultDocumentType } from "./billingModeRules";
import { DocumentIssuer } from "./documentIssuer";

test("a live store's documents are real, whatever the screen knew of the store", async () => {
  const db = openTestDatabase();
  const issuer = new DocumentIssuer(db);
  const demonstration = await issuer.issueDocument(testSale());
  expect(demonstration).toMatchObject({ sunatStatus: "ACEPTADO", isSimulation: true });

  await db.tenants.add(testTenant({ id: testStoreId, sunatBillingMode: "LIVE" }));
  expect(await issuer.issueDocument(testSale())).toEqual(
    testSale({ sunatStatus: "PENDIENTE_ENVIO", isSimulation: false }),
  );
  const note = testSale({ documentType: "NOTA_VENTA" });
  expect(await issuer.issueDocument(note)).toBe(note);
});

test("a demonstration names the chosen customer", async () => {
  const db = openTestDatabase();
  await db.customers.add(testCustomer());
  const sale = await new DocumentIssuer(db).issueDocument(testSale({ customerId: "customer-1" }));
  expect(sale.xmlContent).toContain("<![CDATA[María Flores]]>");
});

const electronic = ["BOLETA", "FACTURA", "NOTA_VENTA"];
test.each<[string, Partial<Tenant> | null, readonly string[]]>([
  ["that isn't loaded yet", null, electronic],
  ["that only tries things out", { isSandbox: true }, electronic],
  ["that is live", { isSandbox: false, sunatBillingMode: "LIVE" }, electronic],
  ["that is real but not live", { isSandbox: false }, ["NOTA_VENTA"]],
])("a store %s", (_case, store, types) => {
  expect(allowedDocumentTypes(store)).toEqual(types);
  expect(defaultDocumentType(store, "FACTURA")).toBe(types.at(1) ?? "NOTA_VENTA");
});
