import { expect, test } from "vitest";
import { searchText } from "./searchText";

test.each([
  ["cafe", "Café molido"],
  ["CAFÉ", "cafe pasado"],
  [" piña ", "JUGO DE PIÑA"],
  ["pina", "Jugo de piña"],
  ["maracuyá", "MARACUYA\u0301"], // as some systems write an accent
  ["leche evap", "Leche  Evaporada"],
  ["maní  ", "Maní   salado"],
  ["", "Pan"],
])("%j finds %j", (typed, name) => {
  expect(searchText(name)).toContain(searchText(typed));
  expect(searchText(name)).toContain(searchText(typed)); // and again, from what is remembered
});

test("what has no text holds no text", () => {
  expect([undefined, null, " "].map(searchText)).toEqual(["", "", ""]);
});
