import { expect, test } from "vitest";
import { countedDrawers } from "#cash/shiftFigureRules";
import { testShift } from "../../../../testing/records";
import { shiftCashAlerts } from "./shiftAlertRules";
import {
  digitalMediumLines,
  formatLimaShiftTime,
  hasDigitalActivity,
  shiftDurationText,
} from "./shiftTextRules";

test.each([
  ["2026-03-06T02:07:00.000Z", "05/03 9:07 p.m."],
  ["2026-03-05T05:00:00.000Z", "05/03 12:00 a.m."],
  ["2026-03-05T17:30:00.000Z", "05/03 12:30 p.m."],
  ["nunca", "-"],
])("%s is %s in Lima", (moment, text) => {
  expect(formatLimaShiftTime(moment)).toBe(text);
});

test("an open shift lasts until now", () => {
  const shift = testShift({ openedAt: "2026-07-01T13:00:00.000Z" });
  expect(shiftDurationText(shift, "2026-07-01T20:05:20.000Z")).toBe("7 h 5 min");
  expect(shiftDurationText(shift, "2026-07-01T12:00:00.000Z")).toBe("0 h 0 min");
});

test("dollars are a drawer of their own where there are any", () => {
  expect(countedDrawers(testShift()).map(({ symbol }) => symbol)).toEqual(["S/"]);
  const short = testShift({ initialCashUSD: 100, expectedCashUSD: 100, actualCashUSD: 0 });
  const [, dollars] = countedDrawers({ ...short, differenceUSD: -100 });
  expect(dollars).toMatchObject({ symbol: "$", expected: 100, counted: 0, difference: -100 });
});

test("a shift shows what its cashier signed, whatever was corrected since", () => {
  const signed = { actualCash: 193, difference: 0, actualYape: 68, yapeDifference: -1 };
  const shift = testShift({ ...signed, cashSales: 84, expectedCash: 184, yapeSales: 40 });
  expect(countedDrawers(shift)).toMatchObject([
    { expected: 193, counted: 193, difference: 0, corrected: 9 },
  ]);
  const known = { ...shift, debtsPaid: { yape: 30, card: 0 } };
  expect(digitalMediumLines(known)[1]?.figures).toMatchObject({
    ...{ sales: 40, debtsPaid: 30, corrected: -1 },
    ...{ expected: 69, counted: 68, difference: -1 },
  });
  expect(shiftCashAlerts(known, null).map(({ title }) => title)).toEqual([
    "Faltante de Yape al cierre: S/ 1.00",
  ]);
});

test("old closes without a stored difference still tell it", () => {
  const lines = digitalMediumLines(testShift({ cardSales: 20.3, actualCard: 20 }));
  expect(lines.map(({ label, figures }) => [label, figures.difference])).toEqual([
    ["Tarjeta", -0.3],
    ["Yape", null],
  ]);
  expect(hasDigitalActivity(lines)).toBe(true);
  expect(hasDigitalActivity(digitalMediumLines(testShift()))).toBe(false);
});
