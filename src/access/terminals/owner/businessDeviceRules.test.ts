/*
 * Checks the grouping of stores and the device filter against one small set of records: a main
 * store with a branch, a store whose parent is unknown, and an unrelated store. The cases rely on
 * these shared records, so changing one can alter the expected ids of several.
 */
import { expect, test } from "vitest";
import { testTenant } from "../../../../testing/records";
import type { Terminal } from "../cajaRules";
import { businessesOf, type DeviceFilters, filterDevices } from "./businessDeviceRules";

const tenants = [
  testTenant({ id: "zeta", tradeName: "Zeta", businessName: "ZETA SAC" }),
  testTenant({ id: "sur", tradeName: "Sur", parentTenantId: "anfora" }),
  testTenant({ id: "anfora", tradeName: "Ánfora", businessName: "BODEGA SAC" }),
  testTenant({ id: "lost", tradeName: "Perdida", parentTenantId: "unknown" }),
];
/**
 * Belongs to "anfora" and is approved unless `fields` says otherwise, since the spread comes last.
 * The fingerprint derives from the id: "other" gives "TERM-OTHER".
 */
const device = (id: string, fields: Partial<Terminal> = {}): Terminal => ({
  id,
  tenantId: "anfora",
  deviceName: "Caja",
  fingerprint: `TERM-${id.toUpperCase()}`,
  status: "APPROVED",
  registeredAt: "2026-07-01T13:00:00.000Z",
  ...fields,
});
const devices = [
  device("main"),
  device("branch", { tenantId: "sur", status: "SUSPENDED" }),
  device("none", { tenantId: "" }),
  device("other", { tenantId: "zeta", hardwareSummary: "Intel" }),
];

test("businesses stand in order with their branches", () => {
  const names = businessesOf(tenants).map(({ root, branches }) => [
    root.id,
    ...branches.map(({ id }) => id),
  ]);
  // "Ánfora" comes first only under Spanish ordering; by plain character codes its accented letter
  // would follow "Zeta". "lost" stands alone because its parent isn't in the list.
  expect(names).toEqual([["anfora", "sur"], ["lost"], ["zeta"]]);
});

test.each<[string, Partial<DeviceFilters>, string[]]>([
  ["everything", {}, ["main", "branch", "none", "other"]],
  ["a business with its branches", { business: "anfora" }, ["main", "branch"]],
  ["a branch alone", { business: "sur" }, ["branch"]],
  ["what belongs nowhere", { business: "UNASSIGNED" }, ["none"]],
  ["a code in small letters", { search: "term-other" }, ["other"]],
  ["a business's legal name", { search: "bodega" }, ["main"]],
  ["the word for no business", { search: "sin asignar" }, ["none"]],
  ["one status within a business", { business: "anfora", status: "SUSPENDED" }, ["branch"]],
])("finds %s", (_case, filters, found) => {
  // Each case names only the filters it is about and takes the rest from here. The result is
  // compared in order, so filtering must also keep the order of the list.
  const all = { business: null, search: "", status: "ALL" } as const;
  expect(filterDevices(devices, tenants, { ...all, ...filters }).map(({ id }) => id)).toEqual(
    found,
  );
});
