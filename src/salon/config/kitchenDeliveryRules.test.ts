import { expect, test } from "vitest";
import { kitchenDeliveryMode, kitchenDeliveryPatch } from "./kitchenDeliveryRules";

test("older stores only said whether they have kitchens", () => {
  expect(kitchenDeliveryMode(undefined)).toBe("SCREEN");
  expect(kitchenDeliveryMode({ sendsToKitchen: false })).toBe("CASH_PRINTER");
  expect(kitchenDeliveryMode({ sendsToKitchen: false, kitchenDelivery: "SCREEN" })).toBe("SCREEN");
  expect(kitchenDeliveryPatch("CASH_PRINTER").sendsToKitchen).toBe(false);
  expect(kitchenDeliveryPatch("KITCHEN_PRINTER").sendsToKitchen).toBe(true);
});
