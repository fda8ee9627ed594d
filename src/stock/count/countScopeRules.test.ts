/*
 * Checks which products fall within a scope, how a scope is titled and when it is complete enough
 * to start a count. The same brand and supplier scopes serve both tests.
 */
import { expect, test } from "vitest";
import type { CountScope } from "#core/db/records/stock";
import { testProduct } from "../../../testing/records";
import { countScopeTitle, isCountScopeComplete, matchesCountScope } from "./countScopeRules";

const gloria: CountScope = { kind: "BRAND", brand: "Gloria" };
const alicorp: CountScope = { kind: "SUPPLIER", supplierId: "sup-1", supplierName: "Alicorp" };

// Brands match despite case, accents and outer spaces, whereas suppliers are compared by id. An
// empty brand must not match a product that has none.
test.each([
  [gloria, { brand: " GLÓRIA" }, true],
  [gloria, {}, false],
  [{ kind: "BRAND", brand: "" } as const, {}, false],
  [alicorp, { supplierId: "sup-1" }, true],
  [alicorp, { supplierId: "sup-2" }, false],
  [{ kind: "ALL" } as const, {}, true],
])("%j has %j: %s", (scope, fields, isInScope) => {
  expect(matchesCountScope(testProduct(fields), scope)).toBe(isInScope);
});

test("a scope is named, and complete once its brand or supplier is chosen", () => {
  // Without a scope the title is that of a general count.
  const scopes = [undefined, gloria, alicorp];
  expect(scopes.map(countScopeTitle)).toEqual([
    "Conteo general",
    "Conteo de marca Gloria",
    "Conteo del proveedor Alicorp",
  ]);
  expect(isCountScopeComplete(gloria)).toBe(true);
  expect(isCountScopeComplete({ kind: "BRAND", brand: " " })).toBe(false);
  // The supplier's name is still there, but only the id decides.
  expect(isCountScopeComplete({ ...alicorp, supplierId: "" })).toBe(false);
});
