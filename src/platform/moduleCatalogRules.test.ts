import { expect, test } from "vitest";
import type { BusinessType } from "#core/db/records/tenant";
import {
  defaultModulesFor,
  moduleCatalog,
  moduleLabel,
  modulesForBusinessType,
} from "./moduleCatalogRules";

test.each<[BusinessType | undefined, number, string]>([
  ["PANADERIA", 18, "PRODUCTION"],
  ["RESTAURANTE", 18, "SALON"],
  ["CAFETERIA", 18, "SALON"],
  ["TECNOLOGIA", 18, "SERVICE_ORDERS"],
  ["BODEGA", 17, "ACCOUNTING"],
  [undefined, 17, "ACCOUNTING"],
])("%s begins with %i modules, the last one %s", (type, count, last) => {
  const modules = defaultModulesFor(type);
  expect(modules).toHaveLength(count);
  expect(modules.at(-1)).toBe(last);
});

test("only a bakery is offered the bakery's workshop", () => {
  expect(modulesForBusinessType(moduleCatalog, "PANADERIA")).toHaveLength(21);
  expect(modulesForBusinessType(moduleCatalog, undefined)).toHaveLength(20);
  expect(moduleLabel("SALON")).toBe("Salon de Mesas");
  expect(moduleLabel("OLD_MODULE")).toBe("OLD_MODULE");
});
