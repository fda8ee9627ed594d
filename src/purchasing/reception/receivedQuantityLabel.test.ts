import { expect, test } from "vitest";
import { receivedQuantityLabel } from "./receivedQuantityLabel";

test.each([
  [
    { quantity: 24, unitOfMeasure: "UND", enteredQuantity: 2, enteredUnit: "Caja x12" },
    "2 Caja x12 (24 unidades)",
  ],
  [
    { quantity: 100, unitOfMeasure: "KG", enteredQuantity: 2, enteredUnit: "Saco" },
    "2 Saco (100 KG)",
  ],
  [{ quantity: 1, unitOfMeasure: "UND", enteredQuantity: 1, enteredUnit: "UND" }, "1 unidad"],
  [{ quantity: 0.5, unitOfMeasure: "UND" }, "0.5 unidades"],
  [{ quantity: 3.5, unitOfMeasure: "KG", enteredQuantity: 3.5, enteredUnit: "kg" }, "3.5 KG"],
  [{ quantity: 500, unitOfMeasure: "GR", enteredQuantity: 500, enteredUnit: "gr" }, "500 GR"],
  [
    { quantity: 1250, unitOfMeasure: "GR", enteredQuantity: 1.25, enteredUnit: "KG" },
    "1.25 KG (1250 GR)",
  ],
  [{ quantity: 1 / 3, unitOfMeasure: "LT" }, "0.3333 LT"],
])("%j reads %s", (line, label) => {
  expect(receivedQuantityLabel(line)).toBe(label);
});
