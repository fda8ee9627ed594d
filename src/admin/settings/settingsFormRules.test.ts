/*
 * Checks the pure rules behind the settings form: filling it from a record, finding what changed
 * in a group, carrying the legal name along with the trade name, and judging a RUC. The forms come
 * from a stored record with a few typed changes laid over it, so whatever a case leaves out counts
 * as unchanged.
 */
import { expect, test } from "vitest";
import type { Tenant } from "#core/db/records/tenant";
import { testTenant } from "../../../testing/records";
import {
  changedSettings,
  hasChangedSettings,
  type SettingsForm,
  settingsFormOf,
  taxIdProblem,
  withTradeName,
} from "./settingsFormRules";

const store = testTenant({ appName: "San Martín", currencySymbol: "$" });
const typed = (changes: Partial<SettingsForm>, record = store) => ({
  ...settingsFormOf(record),
  ...changes,
});

test("a record that lacks its settings opens as unchanged", () => {
  const { storeName: _storeName, tradeName: _tradeName, ...bare } = testTenant();
  expect(settingsFormOf(bare)).toMatchObject({
    brandColor: "amber",
    currencySymbol: "S/",
    paperWidth: "80mm",
    ticketSlogan: "",
  });
  // Both sides of the comparison get the same defaults, so the filled-in amber, S/ and 80mm are no
  // edits.
  expect(hasChangedSettings(settingsFormOf(bare), bare)).toBe(false);
});

test.each<[string, Partial<SettingsForm>, Partial<Record<keyof Tenant, unknown>>]>([
  ["nothing but spaces", { phone: "  ", address: " " }, {}],
  ["one field", { phone: " 987 654 321 ", appName: "Otra" }, { phone: "987 654 321" }],
  ["the legal name in small letters", { businessName: "panaderia san martin sac" }, {}],
  ["another legal name", { businessName: "Rojas sac" }, { businessName: "ROJAS SAC" }],
  ["no trade name", { tradeName: "" }, { tradeName: "PANADERIA SAN MARTIN SAC" }],
  ["no name at all", { tradeName: "", businessName: " " }, {}],
])("saves of the company's data what was changed: %s", (_case, changes, expected) => {
  // "Otra" is missing from the result of "one field" because `appName` belongs to the appearance
  // group.
  expect(changedSettings(typed(changes), store, "company")).toEqual(expected);
});

test("an emptied name is removed, and an emptied symbol is the usual one", () => {
  const changes = changedSettings(typed({ appName: "", currencySymbol: " " }), store, "appearance");
  // Entries are compared because `toEqual` takes a key that holds undefined for a missing one, and
  // here the key has to be there.
  expect(Object.entries(changes)).toEqual([
    ["appName", undefined],
    ["currencySymbol", "S/"],
  ]);
});

test("a new business's legal name follows its trade name until its documents are real", () => {
  const named = testTenant({ tradeName: "Bodega Ana", businessName: "BODEGA ANA" });
  const rename = (record: Tenant) => withTradeName(settingsFormOf(record), "Bodega Sol", record);
  expect(rename(named)).toEqual({ tradeName: "Bodega Sol", businessName: "Bodega Sol" });
  expect(rename({ ...named, sunatBillingMode: "LIVE" })).toEqual({ tradeName: "Bodega Sol" });
  expect(rename(store)).toEqual({ tradeName: "Bodega Sol" });
});

// The fields are laid over the test record. 20100070971 differs from the valid number only in its
// last digit, and passes only in a sandbox store.
test.each([
  ["", { taxId: "" }, null],
  [" ", { taxId: "20100070970" }, /no se puede quitar/],
  ["2010007097", {}, /exactamente 11 digitos/],
  ["20100070971", {}, /no es valido/],
  ["20100070971", { isSandbox: true }, null],
  ["20100070970", {}, null],
])("judges the RUC %j of %j", (taxId, fields, problem) => {
  const found = taxIdProblem(taxId, testTenant(fields));
  if (problem) expect(found).toMatch(problem);
  else expect(found).toBeNull();
});
