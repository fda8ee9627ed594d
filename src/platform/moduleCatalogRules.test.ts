import { expect, test } from "vitest";
import type { BusinessType } from "#core/db/records/tenant";
import {
  defaultModulesFor,
  moduleCatalog,
  moduleLabel,
  modulesForBusinessType,
} from "./moduleCatalogRules";

test.each<[BusinessType | undefined, string]>([
  ["PANADERIA", "COMBOS SALON SERVICE_ORDERS"],
  ["RESTAURANTE", "COMBOS SERVICE_ORDERS PRODUCTION"],
  ["CAFETERIA", "COMBOS SERVICE_ORDERS PRODUCTION"],
  ["TECNOLOGIA", "COMBOS SALON PRODUCTION"],
  ["BODEGA", "COMBOS SALON SERVICE_ORDERS PRODUCTION"],
  [undefined, "COMBOS SALON SERVICE_ORDERS PRODUCTION"],
])("%s begins with all modules but %s", (type, lacking) => {
  const modules = defaultModulesFor(type);
  const others = moduleCatalog.map(({ key }) => key).filter((key) => !modules.includes(key));
  expect(others).toEqual(lacking.split(" "));
  expect(new Set(modules).size).toBe(modules.length);
});

test("only a bakery is offered the bakery's workshop", () => {
  const others = moduleCatalog.filter(({ key }) => key !== "PRODUCTION");
  expect(modulesForBusinessType(moduleCatalog, "PANADERIA")).toEqual(moduleCatalog);
  expect(modulesForBusinessType(moduleCatalog, undefined)).toEqual(others);
  expect(moduleLabel("SALON")).toBe("Salon de Mesas");
  expect(moduleLabel("OLD_MODULE")).toBe("OLD_MODULE");
});
