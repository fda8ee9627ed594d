import { expect, test } from "vitest";
import { categoryBadgeTone, productInitials } from "./productBadgeRules";

test.each([
  ["Leche Gloria Azul", "LG"],
  ["Gloria Fresa", "GF"],
  ["Pan de Yema", "PY"],
  ["Pan de la", "PD"],
  ["agua", "AG"],
  ["Caja D'Onofrio", "CD"],
  ["  ", "PR"],
])("the initials of %o are %s", (name, initials) => {
  expect(productInitials(name)).toBe(initials);
});

test.each([
  ["Agua", "Otros", "success"],
  ["Doritos", "Bebidas", "success"],
  ["Yogur", "Lácteos", "blue"],
  ["Ciabatta", "Panes", "warning"],
  ["Lejía", "Limpieza", "purple"],
])("%s of %s is %s", (name, category, tone) => {
  expect(categoryBadgeTone({ name, category })).toBe(tone);
});
