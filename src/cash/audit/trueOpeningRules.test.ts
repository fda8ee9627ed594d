import { expect, test } from "vitest";
import type { CashMovement, CashShift } from "#core/db/records/cashShift";
import { testShift, testStoreId } from "../../../testing/records";
import { openingDifferences } from "../openingRules";
import { withTrueOpenings } from "./trueOpeningRules";

const at = (hour: number) => `2026-07-02T${hour}:00:00.000Z`;
const terminalId = "till-1";

const closed = (id: string, hour: number, actualCash: number, fields: Partial<CashShift> = {}) =>
  testShift({
    ...{ id, terminalId, status: "CLOSED", actualCash },
    ...{ openedAt: at(hour), closedAt: at(hour + 1), ...fields },
  });

const toTheSafe: CashMovement = {
  ...{ id: "safe", tenantId: testStoreId, shiftId: "GENERAL", terminalId, type: "OUT", amount: 50 },
  ...{ cashierId: "boss", cashierName: "Elena Rojas", authorizedBy: "Elena Rojas" },
  ...{ reason: "RETIRO_SEGURIDAD", createdAt: at(14) },
};

/** Caja 1 was closed with S/ 177.40, of which the owner then took S/ 50.00. */
const before = [
  closed("older", 10, 77.4),
  closed("last", 12, 177.4, {
    ...{ cashierId: "user-2", previousShiftId: "older" },
    ...{ initialCash: 77.4, openingExpectedCash: 77.4, openingDifference: 0 },
  }),
  closed("elsewhere", 11, 20, { terminalId: "till-2" }),
  closed("another store's", 13, 9, { tenantId: "branch" }),
];

test.each<[string, Partial<CashShift>, expected: number | null, difference: number | undefined]>([
  ["what was there", { initialCash: 127.4, openingExpectedCash: 127.4 }, 127.4, undefined],
  ["what the till knew", { initialCash: 177.4, openingExpectedCash: 177.4 }, 177.4, undefined],
  [
    "less, explained",
    { initialCash: 120, openingExpectedCash: 127.4, openingDifference: -7.4 },
    127.4,
    -7.4,
  ],
  ["less than it says was expected", { initialCash: 77.4, openingExpectedCash: 77.4 }, 127.4, -50],
  ["less than it says", { initialCash: 27.4, openingExpectedCash: 127.4 }, 127.4, -100],
  [
    "what an older close left",
    { initialCash: 77.4, openingExpectedCash: 77.4, previousShiftId: "older" },
    127.4,
    -50,
  ],
  [
    "nothing to be held against",
    { initialCash: 0, previousShiftId: null, openingDifference: null },
    127.4,
    -127.4,
  ],
  [
    "her own money, as tills of before allowed",
    { initialCash: 20, openingExpectedCash: 20, previousShiftId: "elsewhere" },
    20,
    undefined,
  ],
])("an opening with %s", (_case, fields, expected, difference) => {
  const opened = { previousShiftId: "last", openingDifference: 0, openedAt: at(15), terminalId };
  const shift = testShift({ id: "now", ...opened, ...fields });
  const shifts = withTrueOpenings([shift, ...before], [toTheSafe]);
  expect(shifts.slice(1)).toEqual(before);
  expect(shifts[0]?.openingExpectedCash).toBe(expected);
  expect(shifts[0] && openingDifferences(shifts[0])).toEqual(
    difference === undefined ? [] : [{ symbol: "S/", difference }],
  );
  expect(shifts[0]?.previousShiftId).toBe(expected === 20 ? "elsewhere" : "last"); // its cashier is named
});
