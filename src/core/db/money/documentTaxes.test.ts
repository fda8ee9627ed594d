import { expect, test } from "vitest";
import { computeDocumentTaxes, computeLineTax } from "./documentTaxes";
import { icbperCents, splitIgv, type TaxLine, unitValueWithoutTax } from "./igv";

const line = (amount: number, more: Partial<TaxLine> = {}): TaxLine => ({
  unitPriceWithTax: amount,
  quantity: 1,
  affectation: "GRAVADO",
  ...more,
});
const at18 = { igvRate: "18" };

test.each([
  [1180, "18", 1000, 180],
  [100, "18", 85, 15],
  [999, "18", 847, 152],
  [1, "18", 1, 0],
  [-1180, "18", -1000, -180],
  [1000, "10.5", 905, 95],
  [1000, 0, 1000, 0],
])("splits %d centimos at %s percent", (gross, rate, base, igv) => {
  expect(splitIgv(gross, rate)).toEqual({ base, igv });
});

test("a tax rate below zero is refused", () => {
  expect(() => splitIgv(100, "-1")).toThrow("La tasa del IGV no puede ser negativa");
});

test("unit values carry ten decimals", () => {
  expect(unitValueWithoutTax(118, "GRAVADO", "18")).toBe("1.0000000000");
  expect(unitValueWithoutTax(100, "GRAVADO", "18")).toBe("0.8474576271");
  expect(unitValueWithoutTax(250, "EXONERADO", "18")).toBe("2.5000000000");
});

test("bags are charged whole", () => {
  expect(icbperCents(0, at18)).toBe(0);
  expect(icbperCents(3, { ...at18, icbperPerBag: 50 })).toBe(150);
  expect(() => icbperCents(2.5, { ...at18, icbperPerBag: 50 })).toThrow("Bolsas invalidas: 2.5");
  expect(() => icbperCents(1, at18)).toThrow("Falta la tasa del ICBPER");
});

test("the tax of a document is the sum of its lines' taxes", () => {
  const { totals } = computeDocumentTaxes([line(1000), line(1000), line(1000)], at18);
  expect(totals).toMatchObject({ operGravadas: 2541, igv: 459, total: 3000 });
});

test("a free line shows its value, costs only its bags and takes no part of the discount", () => {
  const { lines, totals } = computeDocumentTaxes(
    [line(500, { affectation: "GRATUITO", bags: 1 }), line(1000), line(1000)],
    { ...at18, icbperPerBag: 50 },
    1,
  );
  expect(lines[0]).toMatchObject({ freeValue: 424, freeIgv: 76, total: 50, discount: 0 });
  expect(lines.slice(1).map((each) => each.discount)).toEqual([1, 0]);
  expect(totals).toMatchObject({ operGratuitas: 424, igvGratuitas: 76, total: 50 + 999 + 1000 });
});

test("discounts beyond the amount are refused", () => {
  expect(() => computeLineTax(line(1000, { discount: 1001 }), at18)).toThrow(
    "Descuento de linea fuera de rango",
  );
  expect(() => computeDocumentTaxes([line(1000, { discount: 400 })], at18, 601)).toThrow(
    "El descuento global supera el total",
  );
  expect(() => computeDocumentTaxes([line(1000)], at18, -1)).toThrow(
    "El descuento global no puede ser negativo",
  );
});
