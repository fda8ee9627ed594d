import { expect, test } from "vitest";
import { testOrderLine } from "../../../testing/salonRecords";
import { rowOfLine } from "./orderEntryRules";

test("a row is the same one whatever its quantity, and each is its own once two people changed it at once", () => {
  const beer = testOrderLine({ id: "beer" });
  const two = testOrderLine({ id: "two", replacesLineId: "beer" });
  const three = testOrderLine({ id: "three", replacesLineId: "two" });
  expect(rowOfLine([beer, two, three], three)).toBe("beer");

  const others = testOrderLine({ id: "others", replacesLineId: "beer" });
  const rows = [three, others].map((line) => rowOfLine([beer, two, three, others], line));
  expect(rows).toEqual(["two", "others"]);
});
