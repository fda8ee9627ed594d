import { expect, test } from "vitest";
import { testProduct } from "../../../testing/records";
import { entryUnitFactor } from "./entryUnitRules";

test.each([
  ["GR", 1000],
  ["KG", 1],
] as const)("a kilo of what is kept in %s is %d of them", (unit, factor) => {
  expect(entryUnitFactor(testProduct({ unit }), "KG", "")).toMatchObject({ factor, label: "KG" });
});
