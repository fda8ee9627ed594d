import { expect, test } from "vitest";
import { partCostInput } from "./partPurchaseRules";

test.each([
  ["12,5", 1250],
  ["80", 8000],
  ["12.505", "Escribe el costo con hasta 2 decimales"],
  ["", "Escribe el costo con hasta 2 decimales"],
  ["0", "Escribe cuánto te costó"],
  ["-3", "Escribe cuánto te costó"],
])("a cost typed as %j", (text, expected) => {
  const cost = () => partCostInput(text);
  if (typeof expected === "number") expect(cost()).toBe(expected);
  else expect(cost).toThrow(expected);
});
