import { expect, test } from "vitest";
import { answersOf } from "./configFormRules";

const answer = (surcharge: string) => answersOf([{ id: "a", name: " Queso ", surcharge }])[0];

test.each([
  ["", 0],
  ["3.50", 350],
  ["S/ 3.50", 350],
  ["-2", -200],
  ["+1.5", 150],
])("a surcharge typed as %o is %i centimos", (typed, cents) => {
  expect(answer(typed)).toEqual({ id: "a", name: "Queso", priceDeltaCents: cents });
});

test("a surcharge that can't be read is refused", () => {
  for (const typed of ["3,50", "1.234", "gratis"]) {
    expect(() => answer(typed)).toThrow("Un recargo no es un monto válido");
  }
});
