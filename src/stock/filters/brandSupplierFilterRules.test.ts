import { expect, test } from "vitest";
import { filterAllValue, filterNoneValue, offeredFilter } from "./brandSupplierFilterRules";

test.each([
  ["Gloria", ["Gloria", "Laive"], "Gloria"],
  ["Gloria", ["Laive"], filterAllValue], // its last product got another brand
  [filterNoneValue, ["Laive"], filterNoneValue],
  [filterNoneValue, [], filterAllValue], // there is no select any more
])("of %s among %j, %s filters", (chosen, offered, filter) => {
  expect(offeredFilter(chosen, offered)).toBe(filter);
});
