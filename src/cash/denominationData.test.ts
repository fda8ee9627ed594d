import { expect, test } from "vitest";
import {
  countedTotal,
  parseTypedCount,
  penDenominations,
  toDenominationCount,
  usdDenominations,
} from "./denominationData";

test("coins and bills add up without losing a centimo", () => {
  const oneOfEach = Object.fromEntries(
    [...penDenominations, ...usdDenominations].map(({ key }) => [key, 3]),
  );
  expect(countedTotal(penDenominations, oneOfEach)).toBe(1166.4);
  expect(countedTotal(usdDenominations, oneOfEach)).toBe(569.73);
  expect(toDenominationCount({ c10: 3, b200: 1 })).toEqual({
    coins: { c10: 3, c20: 0, c50: 0, s1: 0, s2: 0, s5: 0 },
    bills: { b10: 0, b20: 0, b50: 0, b100: 0, b200: 1 },
    totalCash: 200.3,
  });
});

test.each([
  ["12", 12],
  ["2.5", 2],
  ["-3", 0],
  ["abc", 0],
  ["", 0],
  ["9".repeat(30), 99_999],
])("a field with %j counts %d", (text, count) => {
  expect(parseTypedCount(text)).toBe(count);
});
