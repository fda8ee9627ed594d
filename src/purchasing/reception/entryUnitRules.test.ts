import { expect, test } from "vitest";
import { testProduct } from "../../../testing/records";
import { canComeIn, entryUnitFactor } from "./entryUnitRules";

test.each([
  ["GR", "KG", 1000, "KG"],
  ["KG", "KG", 1, "KG"],
  ["PQTE", "PQTE", 1, "PQTE"],
  ["PQTE", "BOX", 6, "BOX (x6 PQTE)"],
  ["UND", "PQTE", 6, "PQTE (x6 UND)"],
  ["UND", "DOCENA", 12, "DOCENA"],
] as const)(
  "what is kept in %s and comes by the %s is %d of them",
  (unit, entered, factor, label) => {
    expect(entryUnitFactor(testProduct({ unit }), entered, "6")).toMatchObject({ factor, label });
  },
);

test.each([
  ["UND", ["UND", "BOLSA"]],
  ["BOLSA", ["UND", "BOLSA"]],
  ["GR", ["BOLSA", "KG"]],
  ["MTR", ["BOLSA", "MTR"]],
])("what is counted in %s comes in %j", (own, expected) => {
  const units = ["UND", "BOLSA", "KG", "LT", "MTR"];
  expect(units.filter((unit) => canComeIn(unit, own))).toEqual(expected);
});
