import { expect, test } from "vitest";
import { testProduct } from "../../../testing/records";
import { testOrderLine } from "../../../testing/salonRecords";
import { newOrderLine, rowOfLine } from "./orderEntryRules";

test("a row is the same one whatever its quantity, and each is its own once two people changed it at once", () => {
  const beer = testOrderLine({ id: "beer" });
  const two = testOrderLine({ id: "two", replacesLineId: "beer" });
  const three = testOrderLine({ id: "three", replacesLineId: "two" });
  expect(rowOfLine([beer, two, three], three)).toBe("beer");

  const others = testOrderLine({ id: "others", replacesLineId: "beer" });
  const rows = [three, others].map((line) => rowOfLine([beer, two, three, others], line));
  expect(rows).toEqual(["two", "others"]);
});

test.each([
  ["a dish", true, undefined],
  ["drinks alone", false, true],
])("a combo that isn't on the menu, with %s in it", (_case, isMenuItem, noKitchen) => {
  const parts = [testProduct({ id: "beer" }), testProduct({ id: "other", isMenuItem })];
  const product = testProduct({
    combo: {
      ...{ type: "VIRTUAL", sku: "C", isActive: true, createdBy: "elena" },
      ...{ validFrom: null, validTo: null },
      components: parts.map(({ id }) => ({ productId: id, quantity: 1 })),
    },
  });
  const productsById = new Map(parts.map((part) => [part.id, part]));
  const menu = { productsById, stations: [], onlyDishesToKitchen: true };
  const maker = { id: "line", createdBy: "elena", deviceId: "phone", now: "2026-07-01T19:00:00Z" };
  expect(newOrderLine({ product }, menu, maker).noKitchen).toBe(noKitchen);
});
