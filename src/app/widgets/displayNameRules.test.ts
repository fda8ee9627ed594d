import { expect, test } from "vitest";
import {
  businessDisplayName,
  initialsOf,
  listedStoreName,
  storeDisplayName,
  workplaceDisplayName,
} from "./displayNameRules";

test.each([
  [{ appName: " La Espiga ", tradeName: "Espiga", businessName: "Espiga SAC" }, "La Espiga"],
  [{ appName: "  ", tradeName: "Espiga", businessName: "Espiga SAC" }, "Espiga"],
  [{ businessName: "Espiga SAC", storeName: "Tienda Centro" }, "Espiga SAC"],
  [{ businessName: " " }, "Mi negocio"],
  [undefined, "Mi negocio"],
])("the name of the business: %o", (tenant, expected) => {
  expect(businessDisplayName(tenant, "Mi negocio")).toBe(expected);
});

test("a store without a name of its own goes by the name of the business", () => {
  expect(storeDisplayName({ businessName: "Espiga SAC", storeName: " Centro " })).toBe("Centro");
  expect(storeDisplayName({ businessName: "Espiga SAC", storeName: " " })).toBe("Espiga SAC");
  expect(storeDisplayName(null)).toBe("");
});

test("stores that trade under one name are told apart in a list", () => {
  const centre = { tradeName: "Espiga", storeName: "Centro" };
  const park = { tradeName: "Espiga", storeName: "Parque" };
  const cafe = { tradeName: "", businessName: "Café SAC", storeName: "Café Sur" };
  const names = [centre, park, cafe].map((store) => listedStoreName(store, [centre, park, cafe]));
  expect(names).toEqual(["Centro", "Parque", "Café SAC"]);
  expect(listedStoreName(centre, [centre, cafe])).toBe("Espiga");
  const branch = { ...park, parentTenantId: "main" };
  expect(listedStoreName(branch, [{ ...centre, tradeName: "Espiga Nueva" }, branch])).toBe(
    "Parque",
  );
});

test("a branch goes by its own name, the main store by that of the business", () => {
  const store = { tradeName: "Espiga", storeName: "Centro" };
  expect(workplaceDisplayName(store, "Zelto")).toBe("Espiga");
  expect(workplaceDisplayName({ ...store, parentTenantId: "main" }, "Zelto")).toBe("Centro");
  expect(workplaceDisplayName(null, "Zelto")).toBe("Zelto");
});

test.each([
  ["Rosa Quispe", "RQ"],
  [" ángela  (maría) cruz ", "ÁM"],
  ["Luis", "L"],
  ["", "US"],
])("initials of %o", (name, expected) => {
  expect(initialsOf(name)).toBe(expected);
});
