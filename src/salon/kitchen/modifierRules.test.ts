/*
 * Checks which questions a dish or combo asks, which answers are accepted and what they add to the
 * price, and how a note is tidied. One group of sauces is the base, and the tests spread it and
 * change single fields. The rules are plain functions, so no test depends on another.
 */
import { expect, test } from "vitest";
import type { ModifierGroup } from "#core/db/records/salon";
import { testProduct } from "../../../testing/records";
import { salonScope } from "../../../testing/salonRecords";
import {
  groupsForProduct,
  modifierRuleText,
  normalizeLineNote,
  questionsFor,
  selectedModifiers,
  selectionError,
  validateModifierGroup,
} from "./modifierRules";

/**
 * The options s0, s1 and s2 cost 0, 100 and 200 cents; the amounts expected below come from these.
 */
const sauces: ModifierGroup = {
  ...salonScope,
  id: "sauces",
  name: "Salsas",
  options: ["Ají", "Mostaza", "Tártara"].map((name, index) => ({
    id: `s${index}`,
    name,
    priceDeltaCents: index * 100,
  })),
  min: 1,
  max: 2,
  categories: ["Parrillas"],
  productIds: [],
  active: true,
  updatedAt: "2026-07-01T18:00:00.000Z",
};

// Equal bounds give one number, a minimum of 0 gives only the upper one, and anything else gives
// both.
test.each([
  [1, 1, "Elige 1"],
  [0, 1, "Elige hasta 1"],
  [0, 3, "Elige hasta 3"],
  [2, 2, "Elige 2"],
  [1, 2, "Elige de 1 a 2"],
])("%i to %i: %s", (min, max, text) => expect(modifierRuleText({ min, max })).toBe(text));

test("an answer keeps to the group's bounds; the same option counts once", () => {
  expect(selectionError(sauces, [])).toBe("Salsas: elige de 1 a 2");
  // Three answers, but two different options, which is within the maximum of 2.
  expect(selectionError(sauces, ["s0", "s0", "s1"])).toBeNull();
  expect(selectionError(sauces, ["s0", "s1", "s2"])).toBe("Salsas: elige como maximo 2");
  expect(selectionError(sauces, ["gone"])).toBe("Salsas: opcion que no existe");
  // The answers come back in the order of the group, not in that of tapping: s2 was given first
  // and stands last.
  expect(selectedModifiers([sauces], new Map([["sauces", ["s2", "s0"]]]))).toEqual([
    { name: "Ají", priceDeltaCents: 0 },
    { name: "Tártara", priceDeltaCents: 200 },
  ]);
});

// Without options, the maximum of 2 would be too high as well, so the first case also fixes which
// message wins.
test.each<[Partial<ModifierGroup>, string]>([
  [{ options: [] }, "El grupo necesita al menos una opcion"],
  [{ min: 3 }, "El minimo no puede pasar al maximo"],
  [{ max: 4 }, "El maximo no puede pasar de la cantidad de opciones"],
  [{ min: 0.5 }, "El minimo y el maximo son numeros enteros"],
  [{ name: "x".repeat(61) }, "El grupo necesita un nombre de hasta 60 caracteres"],
])("refuses a group with %o", (fields, message) => {
  expect(validateModifierGroup({ ...sauces, ...fields })).toBe(message);
});

test("questions go with categories however they are written, and with single dishes", () => {
  // Singular and in lower case, while the group says "Parrillas".
  const dish = { id: "steak", category: "parrilla" };
  expect(groupsForProduct([sauces], dish)).toEqual([sauces]);
  expect(groupsForProduct([{ ...sauces, active: false }], dish)).toEqual([]);
  const own = { ...sauces, categories: [], productIds: ["steak"] };
  expect(groupsForProduct([own], dish)).toEqual([own]);
});

test("a combo asks what its dishes can't do without, and names the answers after them", () => {
  const steak = testProduct({ id: "steak", name: "Churrasco", category: "Parrillas" });
  const soda = testProduct({ id: "soda", name: "Gaseosa", category: "Bebidas" });
  const combo = testProduct({
    ...{ id: "combo", category: "Combos" },
    combo: {
      ...{ type: "VIRTUAL", sku: "C", isActive: true, createdBy: "elena" },
      ...{ validFrom: null, validTo: null },
      components: [
        { productId: "steak", quantity: 2 },
        { productId: "soda", quantity: 1 },
      ],
    },
  });
  const extras = { ...sauces, id: "extras", min: 0 };
  const ofCombo = { ...sauces, id: "size", categories: ["Combos"], min: 0 };
  const menu = new Map([steak, soda].map((product) => [product.id, product]));
  const asked = questionsFor([sauces, extras, ofCombo], combo, menu);
  // Only the sauces with a minimum of 1 are asked for the steak; the optional extras are dropped.
  // The combo's own group is asked although its minimum is 0, and comes first.
  expect(asked.map(({ name }) => name)).toEqual(["Salsas", "Salsas de Churrasco"]);
  const [, ofSteak] = asked;
  // The combo holds two steaks, so mustard at 100 cents adds 200. The question is found by the id
  // it was given, not by "sauces".
  expect(selectedModifiers(asked, new Map([[ofSteak?.id ?? "", ["s1"]]]))).toEqual([
    { name: "Churrasco: mostaza", priceDeltaCents: 200 },
  ]);
  expect(() => selectedModifiers(asked, new Map())).toThrow("Salsas de Churrasco: elige de 1 a 2");
});

test("a note stands on one line and has its bounds", () => {
  // Line breaks and repeated spaces inside the note become one space.
  expect(normalizeLineNote("  sin \n cebolla ")).toBe("sin cebolla");
  expect(normalizeLineNote("  ")).toBeUndefined();
  expect(() => normalizeLineNote("x".repeat(121))).toThrow("La nota admite hasta 120 caracteres");
});
