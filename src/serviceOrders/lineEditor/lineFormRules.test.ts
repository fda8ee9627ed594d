/*
 * Follows a line from typed text to stored cents and back, and checks what the catalogue offers
 * for each kind. The failing cases each spoil one valid labour form, so the expected message
 * belongs to that one change. The rest cover comma decimals, lines that open again for correction,
 * and the order of the matches.
 */
import { expect, test } from "vitest";
import { testProduct, testStoreId } from "../../../testing/records";
import { testServiceLine } from "../../../testing/serviceRecords";
import { lineCatalogMatches } from "./catalogMatchRules";
import {
  emptyLineForm,
  type LineForm,
  lineFormFromLine,
  lineFormFromProduct,
  reviewLineForm,
  validateLineForm,
} from "./lineFormRules";

/**
 * Complete as it stands, with a blank cost and a comma in the price; the cases below override
 * single fields.
 */
const work: LineForm = { ...emptyLineForm(), description: "Cambio", price: "12,5" };

// "0" and "abc" share a message because neither gives a quantity above zero, while "1,000" gets
// its own hint about thousands. A part with everything filled in still fails without a product.
test.each<[string, LineForm]>([
  ["Elige el producto del inventario", { ...work, kind: "PART" }],
  ["Escribe la descripción", { ...work, description: " " }],
  ["Escribe el costo de la revisión", reviewLineForm],
  ["La cantidad debe ser mayor a 0", { ...work, quantity: "0" }],
  ["La cantidad debe ser mayor a 0", { ...work, quantity: "abc" }],
  ["Escribe los miles sin coma: 1000.", { ...work, quantity: "1,000" }],
  ["Escribe el precio", { ...work, price: "" }],
  ["Escribe los montos con hasta 2 decimales", { ...work, price: "12.505" }],
  ["Los montos no pueden ser negativos", { ...work, kind: "OUTSIDE_PART", cost: "-3" }],
])("says: %s", (problem, form) => {
  expect(() => validateLineForm(form, "line")).toThrow(problem);
});

// "12,5" becomes 1250 cents and "1,5" a quantity of 1.5; the blank cost counts as zero.
test("amounts and quantities may be typed with a comma", () => {
  expect(validateLineForm({ ...work, quantity: "1,5" }, "line")).toEqual({
    id: "line",
    kind: "LABOR",
    description: "Cambio",
    quantity: 1.5,
    unitPriceCents: 1250,
    unitCostCents: 0,
  });
});

// A cost of "x" would stop any other kind, but here the amounts aren't even read.
test("what a customer brings has no price, whatever was typed before", () => {
  const form = { ...work, kind: "CUSTOMER_PART", cost: "x" } as const;
  expect(validateLineForm(form, "line")).toMatchObject({ unitPriceCents: 0, unitCostCents: 0 });
});

// The review is recognised by its description, and 2000 cents open as "20.00". The second half
// fills a form from a product and validates it: 3.5 of cost ends as 350 cents.
test("a stored line opens as it was entered", () => {
  const review = testServiceLine({ description: "Revisión del equipo", unitPriceCents: 2000 });
  expect(lineFormFromLine(review)).toEqual({
    ...reviewLineForm,
    productId: undefined,
    price: "20.00",
    cost: "0.00",
  });
  const product = testProduct({ name: "Mica", price: 15, costPrice: 3.5 });
  const part = lineFormFromProduct(emptyLineForm("PART"), product);
  expect(validateLineForm(part, "line")).toMatchObject({
    productId: product.id,
    description: "Mica",
    unitPriceCents: 1500,
    unitCostCents: 350,
  });
});

test("labour comes from the list of services, everything else from what is in stock first", () => {
  const product = (name: string, fields = {}) => testProduct({ id: name, name, ...fields });
  const products = [
    product("Batería", { currentStock: 0, barcode: "775" }),
    product("Mica", { currentStock: 2 }),
    product("Cable", { currentStock: 1 }),
    product("Limpieza", { category: "SERVICIO TÉCNICO" }),
    product("Ajena", { tenantId: "other" }),
  ];
  const namesOf = (kind: "LABOR" | "PART", query = "") =>
    lineCatalogMatches(products, testStoreId, kind, query).map(({ name }) => name);
  // Having stock counts, not how much: Cable with 1 comes before Mica with 2 by name, and Batería
  // goes last because it has none.
  expect(namesOf("PART")).toEqual(["Cable", "Mica", "Batería"]);
  // Spaces around a barcode are ignored, and below a name is found without its accent.
  expect(namesOf("PART", " 775 ")).toEqual(["Batería"]);
  expect(namesOf("PART", "bateria")).toEqual(["Batería"]);
  expect(namesOf("LABOR")).toEqual(["Limpieza"]);
});
