import { expect, test } from "vitest";
import type { RawMaterial } from "#core/db/records/product";
import {
  type MaterialDraft,
  materialDraft,
  materialDraftErrors,
  materialPayload,
  newMaterialDraft,
} from "./rawMaterialFormRules";

const flour = { ...newMaterialDraft, name: " Harina ", cost: "2.6" };

test.each<[string, Partial<MaterialDraft>, (keyof MaterialDraft)[]]>([
  ["nothing but name and cost", { minimum: "", stock: "" }, []],
  ["a comma, and a minimum with three decimals", { cost: "2,6", minimum: "2.345" }, []],
  ["no name, no cost", { name: " ", cost: "" }, ["name", "cost"]],
  ["a cost below zero", { cost: "-1" }, ["cost"]],
  ["a tenth of a centimo", { cost: "2.345" }, ["cost"]],
  ["a gram's cost", { unit: "GR", cost: "0.045" }, []],
  [
    "a barcode for its cost, and one for its stock",
    { cost: "7750001000013", stock: "7750001000013" },
    ["cost", "stock"],
  ],
  ["a quarter of a kilo more than one", { minimum: "1,250", stock: "1,250" }, []],
  ["thousands of grams", { unit: "GR", minimum: "1,000", stock: "5,000" }, ["minimum", "stock"]],
  ["words for numbers", { minimum: "diez", stock: "x" }, ["minimum", "stock"]],
  [
    "a package that holds nothing",
    { packageType: "Saco", packageContent: "0" },
    ["packageContent"],
  ],
  ["a content from before the package was taken away", { packageContent: "0" }, []],
])("a new raw material with %s", (_case, fields, expected) => {
  expect(Object.keys(materialDraftErrors({ ...flour, ...fields }, null))).toEqual(expected);
});

test("what was stored comes out of the form as it went in, stock below zero and odd category too", () => {
  const stored = {
    ...{ name: "Leche en polvo", category: "Lácteos", unitOfMeasure: "KG", currentStock: -3.5 },
    ...{ minStockAlert: 5, costPerUnit: 21, packageUnit: "Saco", packageSize: 25 },
  } as RawMaterial;
  const grams = materialDraft({ ...stored, unitOfMeasure: "GR", costPerUnit: 0.0026 });
  expect(materialPayload(grams).costPerUnit).toBe(0.0026);
  const draft = materialDraft(stored);
  expect(materialDraftErrors(draft, draft)).toEqual({});
  expect(materialPayload(draft)).toEqual(stored);
  expect(materialPayload({ ...draft, packageType: "Ninguno" })).toMatchObject({
    packageUnit: undefined,
    packageSize: undefined,
  });
  expect(materialPayload({ ...flour, stock: "", packageType: "Saco" })).toMatchObject({
    name: "Harina",
    currentStock: 0,
    packageUnit: "Saco",
    packageSize: undefined,
  });
});
