/*
 * Checks how a document gets its series and number. The first tests allocate through a test till,
 * where the device's series from the backend, the sales in the database and the remembered
 * environment all have a say. The later ones call the plain rules, in which the register and the
 * store's place among the stores with its tax number make up the series.
 */
import { expect, test, vi } from "vitest";
import type { DocumentType } from "#core/db/records/sale";
import type { SunatEnvironment } from "#core/db/records/tenant";
import { memoryStorage } from "../../testing/memoryStorage";
import { testSale, testStoreId, testTenant } from "../../testing/records";
import { openTestTill } from "../../testing/testTill";
import { documentSeries, formatDocumentNumber } from "./documentSeriesRules";

/**
 * The code follows the letter of the document type, as in B4K7 and F4K7; the last numbers are
 * those known to the cloud.
 */
const seriesRows = [{ tenant_id: testStoreId, code: "4K7", last_boleta: 120, last_factura: 8 }];

test("a number follows the last one, be it here or in the cloud", async () => {
  const { db, numbers, deviceSeries } = openTestTill({ seriesRows });
  await deviceSeries.refreshDeviceSeries();
  const next = () => numbers.allocateDocumentNumber(testStoreId, "BOLETA", true);

  await db.sales.add(testSale({ id: "a", series: "B4K7", correlative: 95 }));
  // The cloud's 120 is higher than the 95 found here, so the next number is 121.
  expect(await next()).toEqual({ series: "B4K7", correlative: 121 });
  // A cancelled sale has used up its number: 130 now beats 120, and 131 follows.
  const cancelled = testSale({ id: "b", series: "B4K7", correlative: 130, status: "CANCELLED" });
  // The other two have higher numbers but don't count, one being of another series and one of
  // another store.
  await db.sales.bulkAdd([
    cancelled,
    testSale({ id: "c", series: "F4K7", correlative: 500 }),
    testSale({ id: "d", series: "B4K7", correlative: 600, tenantId: "branch" }),
  ]);
  expect(await next()).toEqual({ series: "B4K7", correlative: 131 });
});

test("an electronic document waits for its series, and the next refresh brings it", async () => {
  const { numbers, deviceSeries } = openTestTill({ seriesRows });
  const allocate = (type: DocumentType, isElectronic: boolean) =>
    numbers.allocateDocumentNumber(testStoreId, type, isElectronic);

  // A document that isn't electronic does without the backend's series, so nothing is missing and
  // no refresh is asked for.
  expect(await allocate("NOTA_VENTA", false)).toEqual({ series: "N001", correlative: 1 });
  expect(deviceSeries.takeSeriesRefreshFlag()).toBe(false);
  // Falling back to F001 isn't allowed here: the call fails, and the failed look-up raises the
  // flag that is read below.
  await expect(allocate("FACTURA", true)).rejects.toThrow("aun no tiene serie SUNAT registrada");
  expect(await allocate("BOLETA", false)).toEqual({ series: "B001", correlative: 1 });

  expect(deviceSeries.takeSeriesRefreshFlag()).toBe(true);
  await deviceSeries.refreshDeviceSeries();
  // The backend's last factura was 8.
  expect(await allocate("FACTURA", true)).toEqual({ series: "F4K7", correlative: 9 });
});

test("a register leaves the simulation when the store's record does", async () => {
  vi.stubGlobal("localStorage", memoryStorage());
  const { db, numbers, deviceSeries, environments } = openTestTill({ seriesRows });
  await deviceSeries.refreshDeviceSeries();
  const enter = (sunatEnvironment: SunatEnvironment) =>
    db.tenants.put(testTenant({ sunatEnvironment }));
  const series = async (isElectronic = true) =>
    (await numbers.allocateDocumentNumber(testStoreId, "BOLETA", isElectronic)).series;

  // No store record exists yet, so the environment remembered on the device decides, and the
  // simulation puts an S in place of the B.
  environments.rememberSunatEnvironment(testStoreId, "SIMULACION");
  expect(await series()).toBe("S4K7");
  // The S is for electronic documents alone.
  expect(await series(false)).toBe("B4K7");
  await enter("PRODUCCION");
  // The store's record outweighs what the device remembered.
  expect(await series()).toBe("B4K7");
  await db.tenants.put(testTenant()); // a record without the field changes nothing
  expect(await series()).toBe("B4K7");
});

/**
 * January and March share a tax number once blanks are trimmed, and the older one is store 1
 * although it is listed second. A blank tax number joins no chain, so the last one is store 1 by
 * itself.
 */
const stores = [
  testTenant({ id: "march", createdAt: "2026-03-01" }),
  testTenant({ id: "january", createdAt: "2026-01-01", taxId: " 20601234567 " }),
  testTenant({ id: "other", taxId: " " }),
];

// The second character is the register less one, counted 0 to 9 and then A to Z: 7 gives 6, 11
// gives A and 36 gives Z. The last two digits are the store. Without a register it counts as the
// first, and so does a sales note at register 37.
test.each<[string, DocumentType, number | undefined, string]>([
  ["january", "NOTA_VENTA", undefined, "N001"],
  ["march", "NOTA_VENTA", 7, "N602"],
  ["other", "NOTA_VENTA", 1, "N001"],
  ["unknown", "BOLETA", 1, "B001"],
  ["january", "BOLETA", 2, "B101"],
  ["march", "FACTURA", 11, "FA02"],
  ["march", "FACTURA", 36, "FZ02"],
  ["march", "NOTA_VENTA", 37, "N002"],
])("store %s, %s at register %s: %s", (storeId, documentType, slot, series) => {
  expect(documentSeries(stores, storeId, documentType, slot)).toBe(series);
});

test("series run out at the 37th register and the 100th store", () => {
  const series = (slot: number) => documentSeries(stores, "march", "BOLETA", slot);
  expect(() => series(37)).toThrow("Esta caja (numero 37) supera el maximo de 36 cajas");

  // All creation times have four digits, so they sort as text in the same order as the numbers,
  // and id "98" is the 99th store.
  const chain = Array.from({ length: 100 }, (_, index) =>
    testTenant({ id: String(index), createdAt: String(1000 + index) }),
  );
  expect(documentSeries(chain, "98", "BOLETA", 2)).toBe("B199");
  expect(() => documentSeries(chain, "99", "BOLETA", 1)).toThrow("Con mas de 99 tiendas");
  // A sales note goes on past 99 stores, with all three digits taken by the store.
  expect(documentSeries(chain, "99", "NOTA_VENTA", 1)).toBe("N100");
});

// Six digits are the least width, not a limit: 42 is filled up with zeros, and seven digits are
// not cut.
test("long numbers are written whole", () => {
  expect(formatDocumentNumber("B001", 42)).toBe("B001-000042");
  expect(formatDocumentNumber("B001", 1234567)).toBe("B001-1234567");
});
