import { expect, test } from "vitest";
import type { Product } from "#core/db/records/product";
import { testProduct } from "../../../testing/records";
import { toggleOption } from "../kitchen/modifierRules";
import { canTakeKitchenNote, toggleQuickNote } from "./kitchenNoteRules";

test.each<[string, Partial<Product>, boolean]>([
  ["a grilled dish", { name: "Bife ancho", category: "Parrillas" }, true],
  ["one whose name ends with a drink", { name: "Pollo a la cerveza", category: "Fondos" }, true],
  ["soda", { name: "Inca", category: "Gaseosas" }, false],
  ["juice among the desserts", { name: "Jugos surtidos", category: "Postres" }, false],
  ["what has a barcode", { name: "Alfajor", category: "Postres", barcode: "775" }, false],
  ["what is no dish", { name: "Bife ancho", category: "Parrillas", isMenuItem: false }, false],
])("a kitchen note for %s: %s", (_case, fields, expected) => {
  const dish = testProduct({ isMenuItem: true, barcode: "" });
  expect(canTakeKitchenNote({ ...dish, ...fields })).toBe(expected);
});

test.each([
  ["", "Sin cebolla", "Sin cebolla"],
  ["bien cocido", "Sin cebolla", "bien cocido, Sin cebolla"],
  ["sin cebolla , poca sal", "Sin cebolla", "poca sal"],
])("%j with a press on %j is %j", (note, quickNote, expected) => {
  expect(toggleQuickNote(note, quickNote)).toBe(expected);
});

test.each<[number, string[], string, string[]]>([
  [1, ["a"], "a", []],
  [1, ["a"], "b", ["b"]],
  [2, ["a"], "b", ["a", "b"]],
  [2, ["a", "b"], "c", ["a", "b"]],
])("of at most %i answers, %j and a press on %j make %j", (max, chosen, pressed, expected) => {
  const next = toggleOption(new Map([["group", chosen]]), { id: "group", max }, pressed);
  expect(next.get("group")).toEqual(expected);
});
