/*
 * Checks how the typed form becomes settings: when the printed conditions follow the abandonment
 * days, when they are left alone, and which entries are refused with which sentence.
 */
import { expect, test } from "vitest";
import { normalizeServiceSettings } from "../orders/serviceSettingsRules";
import { serviceSettingsForm, settingsOfForm, typeAbandonDays } from "./settingsFormRules";

const form = serviceSettingsForm(normalizeServiceSettings(undefined));
/**
 * Plays the texts as successive states of the days field, handing the form of one step to the
 * next.
 */
const typing = (texts: readonly string[], start = form) => texts.reduce(typeAbandonDays, start);

test("the standard conditions name the days, however they were typed", () => {
  // "9" puts 9 into the conditions; the empty text keeps them and namedDays at 9, so "6" still
  // recognises them as standard and replaces them, as does "60".
  const changed = typing(["9", "", "6", "60"]);
  expect(changed.conditions).toContain("Pasados 60 días");
  // The conditions are absent here: text equal to the standard one is not stored.
  expect(settingsOfForm(changed)).toEqual({ unclaimedDays: 30, abandonDays: 60 });
});

test("conditions that the shop wrote stay as they are", () => {
  // The extra line makes the text differ from the standard one, and the outer spaces show that
  // typing keeps them while saving trims them.
  const own = { ...form, conditions: ` ${form.conditions}\nSin boleta no hay garantía. ` };
  const changed = typing(["9", "", "6", "60"], own);
  expect(changed.conditions).toBe(own.conditions);
  expect(settingsOfForm(changed).conditions).toBe(own.conditions.trim());
});

test.each([
  [{ unclaimedDays: "7a" }, "Aviso de sin recoger: escribe un número entero de días."],
  [{ abandonDays: "" }, "Abandono: escribe un número entero de días."],
  [{ unclaimedDays: "0" }, "Los dias deben ser un entero de 1 a 3650."],
  [
    { unclaimedDays: "40", abandonDays: "30" },
    "El abandono no puede llegar antes del aviso de sin recoger.",
  ],
  [{ conditions: "x".repeat(2001) }, "Las condiciones pasan de 2000 caracteres."],
])("%o can't be saved", (typed, problem) => {
  expect(() => settingsOfForm({ ...form, ...typed })).toThrow(problem);
});
