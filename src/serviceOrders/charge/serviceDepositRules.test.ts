/*
 * Checks what stays the customer's of a 5000-cent deposit; with 35 soles in favour and a 3000-cent
 * total, 3500 minus 3000 leaves 500. Ledger figures are soles, the others cents.
 */
import { expect, test } from "vitest";
import { leftInFavorCents } from "./serviceDepositRules";

test.each([
  ["the price was corrected to less than he left", 3000, { favorBalance: 50 }, 2000],
  ["he pays more than he left", 9000, { favorBalance: 50 }, 0],
  ["an older debt took S/ 15 of it", 3000, { favorBalance: 35 }, 500],
  ["he left money for another repair, too", 3000, { favorBalance: 130 }, 2000],
  ["nobody knows what he owes", 3000, undefined, 2000],
])("of a deposit of S/ 50 this stays the customer's: %s", (_case, total, ledger, left) => {
  expect(leftInFavorCents(total, 5000, ledger)).toBe(left);
});
