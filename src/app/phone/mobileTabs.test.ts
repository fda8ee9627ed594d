/*
 * Checks which frame a device gets and which tabs, in which order, a role sees in it.
 */
import { expect, test } from "vitest";
import { mobileTabsFor, shellModeFor } from "./mobileTabs";

test("a tablet has the tabs of a tablet only in its own application", () => {
  expect([
    shellModeFor("PHONE", false),
    shellModeFor("TABLET", true),
    shellModeFor("TABLET", false),
    shellModeFor("DESKTOP", false),
  ]).toEqual(["PHONE", "TABLET", null, null]);
});

// The third column lists the views that may be opened, the fourth the expected labels in order.
// The cashier on a phone may open "POS" and still gets no "Caja".
test.each<[string, "PHONE" | "TABLET", string, string]>([
  ["ADMIN", "PHONE", "POS INVENTORY RECEPTION CRM", "Inicio Inventario Recepción Más"],
  ["CASHIER", "TABLET", "POS RECEPTION", "Caja Inicio Recepción Más"],
  ["CASHIER", "PHONE", "POS CRM", "Inicio Clientes Más"],
  ["WAITER", "TABLET", "SALON", "Inicio Más"],
])("%s on a %s who may open %s", (role, mode, views, labels) => {
  const tabs = mobileTabsFor(role, mode, (view) => views.split(" ").includes(view));
  expect(tabs.map((tab) => tab.label).join(" ")).toBe(labels);
});
