/*
 * Tests the rules that both ends of a review share: which rows are asked about, which proposed
 * changes are taken, and how a reason is tidied. What buildReviewItems makes is also put through
 * parseReviewRequest, so that the two can't drift apart in their limits.
 */
import { expect, test } from "vitest";
import type { ReorderRow } from "../suggestion/reorderRowRules";
import { buildReviewItems, parseReviewAdjustments, parseReviewRequest } from "./reviewRules";

const row = (productId: string, suggestedPacks: number) =>
  ({ productId, suggestedPacks, stock: 3, packSize: 12 }) as ReorderRow;

test("only what is ordered or sold is asked about, with its last eight weeks", () => {
  const sales = new Map([
    ["sold", Array.from({ length: 12 }, (_, week) => week)],
    ["still", [0, 0]],
  ]);
  // "new" and "unknown" have no sales on record and count as [0]; only "new" stays, for its
  // suggested pack. The refs are given after the filter, so "sold" gets 1.
  const rows = [row("new", 1), row("sold", 0), row("still", 0), row("unknown", 0)];
  const asked = buildReviewItems(rows, sales);
  expect(asked.map(({ productId }) => productId)).toEqual(["new", "sold"]);
  expect(asked.map(({ item }) => item)).toMatchObject([
    { ref: 0, weeklyUnits: [0] },
    { ref: 1, weeklyUnits: [4, 5, 6, 7, 8, 9, 10, 11] },
  ]);

  // 200 rows are cut to 120, the most that parseReviewRequest lets through.
  const many = Array.from({ length: 200 }, (_, index) => row(`${index}`, 1));
  const items = buildReviewItems(many, sales).map(({ item }) => item);
  expect(items).toHaveLength(120);
  const request = { today: "2026-03-09", leadTimeDays: 2, orderEveryDays: 7, items };
  expect(parseReviewRequest(JSON.parse(JSON.stringify(request)))).toEqual(request);
});

// The limit is the larger of 10 and five times the suggested packs: 10 for an order of 2, 50 for
// one of 10.
test.each<[number, unknown, boolean]>([
  [2, -10, true],
  [2, 11, false],
  [10, 50, true],
  [10, 51, false],
  [2, 0, false],
  [2, 2.5, false],
  [2, "3", false],
])("of an order of %i packs a change by %j is taken: %j", (suggestedPacks, deltaPacks, isTaken) => {
  const items = [{ ref: 0, weeklyUnits: [1], stock: 0, suggestedPacks, packSize: 1 }];
  const proposal = { ref: 0, deltaPacks, reason: "Sube" };
  // Null and the unknown ref 1 are passed over without ending the loop, and the repeated proposal
  // is dropped because its item is already taken.
  const body = { adjustments: [null, { ...proposal, ref: 1 }, proposal, { ...proposal }] };
  expect(parseReviewAdjustments(body, items)).toEqual(isTaken ? [proposal] : []);
});

test("a change needs a reason, and a short one", () => {
  const items = [0, 1].map((ref) => ({
    ...{ ref, weeklyUnits: [1], stock: 0, suggestedPacks: 1, packSize: 1 },
  }));
  // The first reason is nothing but white space and cleans to an empty text. The second is cut at
  // 160 characters: 12 for "Sube y sube " and at most 148 after it.
  const adjustments = [
    { ref: 0, deltaPacks: 1, reason: " \n " },
    { ref: 1, deltaPacks: 1, reason: `  Sube\n ${"y sube ".repeat(40)}` },
  ];
  const [kept, ...others] = parseReviewAdjustments({ adjustments }, items);
  expect(others).toEqual([]);
  expect(kept?.reason).toMatch(/^Sube y sube .{1,148}$/);
  expect(parseReviewAdjustments("rubbish", items)).toEqual([]);
});
