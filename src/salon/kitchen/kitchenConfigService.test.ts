/*
 * Checks how edits made on two devices come together in the stored kitchens and questions. Most
 * tests follow one pattern: the record is changed directly in the database, as another device
 * would, and then a form is saved with both its typed and its opened state. What is stored
 * afterwards shows which side won for each field. Every test starts from the same two kitchens and
 * one question.
 */
import { beforeEach, expect, test } from "vitest";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { ModifierGroup, Station } from "#core/db/records/salon";
import { salonScope } from "../../../testing/salonRecords";
import { openTestDatabase } from "../../../testing/testDatabase";
import { KitchenConfigService } from "./kitchenConfigService";

const openedAt = "2026-07-01T18:00:00.000Z";
const bar: Station = {
  ...salonScope,
  ...{ id: "bar", name: "Bar", categories: ["Bebidas"], active: true, updatedAt: openedAt },
  ...{ printerTarget: "10.0.0.50:9100", backupStationId: "grill" },
};
const grill: Station = {
  ...salonScope,
  ...{ id: "grill", name: "Parrilla", categories: ["Carnes"], active: true, updatedAt: openedAt },
};
const sides: ModifierGroup = {
  ...salonScope,
  ...{ id: "sides", name: "Guarnición", min: 0, max: 1, active: true, updatedAt: openedAt },
  ...{ categories: ["Carnes"], productIds: [] },
  options: ["Papas", "Arroz", "Ensalada"].map((name) => ({ id: name, name, priceDeltaCents: 0 })),
};

let db: LocalDatabase;
let config: KitchenConfigService;
// Adding fails on a key that exists already, so each test needs an empty database here.
beforeEach(async () => {
  db = openTestDatabase();
  config = new KitchenConfigService(db);
  await db.stations.bulkAdd([bar, grill]);
  await db.modifierGroups.add(sides);
});

test("a kitchen keeps what another device changed while its form was open", async () => {
  await db.stations.update("bar", { categories: ["Bebidas", "Jugos"], active: false });
  // The typed record lacks its printer, like a form whose field was emptied. The expected record
  // is built from it, so the stored kitchen must have lost the printer as well.
  const { printerTarget: _emptied, ...typed } = bar;
  await config.saveStation(salonScope, { ...typed, name: " Barra " }, bar);

  // The fallback only satisfies the type: if the kitchen were missing, the name "Bar" would still
  // fail the comparison.
  const { updatedAt, ...stored } = (await db.stations.get("bar")) ?? bar;
  const { updatedAt: _before, ...expected } = typed;
  expect(stored).toEqual({
    ...expected,
    ...{ name: "Barra", categories: ["Bebidas", "Jugos"], active: false },
  });
  expect(updatedAt > openedAt).toBe(true);
});

test("a question keeps what another device changed, and its two bounds go together", async () => {
  const options = sides.options.map((option) => ({ ...option, priceDeltaCents: 150 }));
  await db.modifierGroups.update("sides", { options, max: 2 });
  // Only productIds differs from the opened form, so the other device's max of 2 and its prices
  // survive.
  await config.saveModifierGroup(salonScope, { ...sides, productIds: ["lomo"] }, sides);
  expect(await db.modifierGroups.get("sides")).toMatchObject({
    ...{ options, min: 0, max: 2, productIds: ["lomo"] },
  });
  // Now min goes from 0 to 1, and max travels with it: the form's 1 replaces the stored 2,
  // although max itself wasn't touched. The options still keep the price of 150.
  await config.saveModifierGroup(salonScope, { ...sides, min: 1 }, sides);
  expect(await db.modifierGroups.get("sides")).toMatchObject({ options, min: 1, max: 1 });
});

test("what both changes make of a kitchen must be right, and a form left as it was writes nothing", async () => {
  await db.stations.update("grill", { categories: ["Carnes", "Postres"] });
  // The form knows nothing of the grill's new "Postres"; the clash only shows against what is
  // stored now.
  const typed = { ...bar, categories: ["Bebidas", "Postres"] };
  await expect(config.saveStation(salonScope, typed, bar)).rejects.toThrow("ya van a otra cocina");
  await config.saveStation(salonScope, bar, bar);
  // Full equality covers updatedAt, too: it must still be the opening time.
  expect(await db.stations.get("bar")).toEqual(bar);
});

test("a new kitchen is stored as typed, and that of another store is left alone", async () => {
  const blank: Station = { ...grill, id: "pastry", name: "", categories: [], updatedAt: "" };
  await config.saveStation(salonScope, { ...blank, name: "Pastelería" }, blank);
  expect(await db.stations.get("pastry")).toMatchObject({ name: "Pastelería", categories: [] });

  await db.stations.update("bar", { tenantId: "other", storeId: "other" });
  // The typed record carries the right scope, but scope fields didn't change in the form, so the
  // stored "other" remains and the save is refused.
  await expect(config.saveStation(salonScope, { ...bar, name: "Barra" }, bar)).rejects.toThrow(
    "el registro es de otro negocio",
  );
});

test("joined categories are joined in the questions, too", async () => {
  await db.modifierGroups.update("sides", { categories: ["Snacks", "Panes", "Golosinas"] });
  // Renaming gives "Snacks", "Panes", "Snacks"; the repeated one must go and the order must stay.
  await config.mergeCategories(salonScope, [{ to: "Snacks", from: ["Golosinas"] }]);
  expect((await db.modifierGroups.get("sides"))?.categories).toEqual(["Snacks", "Panes"]);
});
