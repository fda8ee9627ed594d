/*
 * Checks how typed barcodes, SUNAT codes and item details become changes, and which texts refuse
 * them. The table calls the rule functions while it is built, so each row holds a finished
 * PackChange beside what is expected of it.
 */
import { expect, test } from "vitest";
import {
  barcodeChange,
  detailsChange,
  type PackChange,
  packFailureText,
  sunatCodeChange,
} from "./packEditorRules";

/**
 * Flattens both branches of a PackChange, so one table can compare values and refusals alike.
 */
const outcome = (change: PackChange) => (change.ok ? change.value : change.error);
const details = { name: " Leche ", category: "", unit: "", price: "" };

// Blanks go before the check: " 775 1234 " becomes the seven digits 7751234, within 4 to 14. A
// blank SUNAT code is no mistake but clears the stored one with null.
test.each<[string, PackChange, unknown]>([
  [
    "a scanned code",
    barcodeChange(" 775 1234 "),
    { barcode: "7751234", barcodeSource: "MANUAL", barcodeVerified: true },
  ],
  ["a short code", barcodeChange("123"), "El codigo debe tener solo numeros (4 a 14)."],
  ["a code with letters", barcodeChange("12a45"), expect.stringContaining("solo numeros")],
  ["a SUNAT code", sunatCodeChange("5020 1706"), { sunatProductCode: "50201706" }],
  ["no SUNAT code", sunatCodeChange(" "), { sunatProductCode: null }],
  ["7 digits for SUNAT", sunatCodeChange("5020170"), expect.stringContaining("8 digitos")],
  [
    "a name alone",
    detailsChange(details),
    { name: "Leche", category: "General", unit: "UND", price: 0 },
  ],
  [
    "a price with a comma",
    detailsChange({ ...details, price: "4,50" }),
    expect.objectContaining({ price: 4.5 }),
  ],
  [
    "a negative price",
    detailsChange({ ...details, price: "-1" }),
    expect.stringContaining("precio valido"),
  ],
  [
    "a price in words",
    detailsChange({ ...details, price: "dos" }),
    expect.stringContaining("precio valido"),
  ],
  [
    "no name",
    detailsChange({ ...details, name: " " }),
    expect.stringContaining("Escriba el nombre"),
  ],
])("%s is read as it was meant", (_case, change, expected) => {
  expect(outcome(change)).toEqual(expected);
});

// The match ignores case; a message without "duplicate" or "unique" comes back unchanged.
test("a code that another product has is told in words", () => {
  expect(packFailureText("No se pudo guardar: Duplicate key")).toContain("otro producto");
  expect(packFailureText("Sin conexión")).toBe("Sin conexión");
});
