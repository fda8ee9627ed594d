/*
 * Pins the exact sentence that the model gets about a trade, and which stores count as sellers of
 * food. The second test checks `isFoodBusiness` and the ban on food in `businessProfileLine`
 * together, so the two can't drift apart.
 */
import { expect, test } from "vitest";
import type { BusinessType } from "#core/db/records/tenant";
import { businessProfileLine, isFoodBusiness } from "./businessProfileRules";

test("the model hears what the business sells, and what it never does", () => {
  expect(businessProfileLine("FERRETERIA")).toBe(
    "Giro del negocio: Ferretería. Ejemplos validos de combos para este giro: Pintura + Brocha o Rodillo; Silicona + Pistola de silicona; Tornillos + Tarugos + Broca; Tubo PVC + Pegamento PVC. Este negocio NO vende comida ni bebida: nunca sugieras alimentos, bebidas, desayunos, piqueos ni ocasiones de consumo.",
  );
  expect(businessProfileLine(undefined)).toBe(businessProfileLine("GENERAL"));
  expect(businessProfileLine(undefined)).toMatch(
    /^Giro del negocio: Comercio general\. .*juntos\.$/,
  );
});

test.each<[string | undefined, boolean]>([
  [undefined, true],
  ["", true],
  ["GENERAL", true],
  ["BODEGA", true],
  ["FARMACIA", false],
  ["from elsewhere", false],
])("sells food: %s", (type, sellsFood) => {
  // The cast lets in codes outside the type: an unknown one counts as selling no food, while a
  // missing one does.
  expect(isFoodBusiness(type as BusinessType)).toBe(sellsFood);
  expect(businessProfileLine(type as BusinessType).includes("NO vende comida")).toBe(!sellsFood);
});
