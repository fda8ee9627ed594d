/*
 * Pins down the goal arithmetic with tables of cases: progress towards a goal, the suggested goal
 * and the choice of advice. Dates are passed in as text, so no result depends on the day the tests
 * run. Many rows sit right at a limit, such as one centimo short or the last day of a month.
 */
import { expect, test } from "vitest";
import { goalAdvice } from "./goalAdviceRules";
import { type GoalProgress, goalProgress, suggestedGoal } from "./goalProgressRules";

const june = { year: 2026, month: 6 };

// Each row gives goal, sales, today and only the fields that matter to it. In the second, 9,300
// sold less today's 300 leaves 1,000 missing this morning; over two days that is 500 a day, and
// 200 after today's 300.
test.each<[string, number, [sold: number, soldToday: number], string, Partial<GoalProgress>]>([
  ["the last two days", 10_000, [9_000, 0], "2026-06-29", { daysLeft: 2, dailyPace: 500 }],
  [
    "a sale doesn't lower its own day's quota",
    10_000,
    [9_300, 300],
    "2026-06-29",
    { dailyPace: 500, remainingToday: 200, remaining: 700 },
  ],
  ["the last evening", 10_000, [9_300, 300], "2026-06-30", { remainingToday: 700, remaining: 700 }],
  ["a good day", 10_000, [9_900, 900], "2026-06-29", { remainingToday: 0, remaining: 100 }],
  ["a month that is over", 10_000, [9_000, 0], "2026-07-01", { daysLeft: 0, dailyPace: 0 }],
  ["a month to come", 3_000, [0, 0], "2026-05-31", { daysLeft: 30, dailyPace: 100 }],
  ["more than the goal", 10_000, [12_000, 0], "2026-06-10", { percent: 120, remaining: 0 }],
  ["a centimo is missing", 100_000, [99_999.99, 0], "2026-06-10", { isReached: false }],
  ["no goal", 0, [500, 0], "2026-06-10", { percent: 0, isReached: false, remaining: 0 }],
])("progress: %s", (_case, goal, [sold, soldToday], today, expected) => {
  expect(goalProgress(goal, { month: june, sold, soldToday }, today)).toMatchObject(expected);
});

const july = { year: 2026, month: 7 };

// The pair is what this month sold and what the month before did. For a third of June, 3000 in 10
// of 30 days projects to 9000, and a tenth more is 9900; the 50,000 from before has no say. 1234
// in 20 of 31 days comes to about 2104 and goes up to 2200.
test.each([
  ["nothing sold yet", june, [0, 0], "2026-06-10", 5000],
  ["a third of the month", june, [3000, 50_000], "2026-06-10", 9900],
  ["in whole hundreds", july, [1234, 0], "2026-07-20", 2200],
  ["the last day", july, [100, 0], "2026-07-31", 200],
  ["a past month counts whole", june, [30_000, 0], "2026-08-02", 34_500],
  ["the first morning", july, [0, 3000], "2026-07-01", 3300],
  ["a good first day", july, [400, 3000], "2026-07-01", 3300],
  ["a first week that beat the month before", july, [4000, 3000], "2026-07-07", 4600],
  ["a first week without a month before", july, [700, 0], "2026-07-07", 3500],
  ["the next month, ten days into this one", july, [0, 1000], "2026-06-10", 3300],
])("suggestion: %s", (_case, month, [sold = 0, soldBefore = 0], today, expected) => {
  expect(suggestedGoal({ month, sold }, soldBefore, today)).toBe(expected);
});

// October 24 and 25 lie on either side of the season's start, and the December row shows that a
// missing goal comes first.
test.each([
  ["Meta no definida", 0, 500, "2026-12-10"],
  ["Preparación para Festividades", 3000, 0, "2026-10-25"],
  ["Inicio de periodo de ventas", 3000, 0, "2026-10-24"],
  ["Ritmo de ventas superior al esperado", 3100, 1000, "2026-07-10"],
  ["Ritmo de ventas por debajo de la meta", 3100, 999.99, "2026-07-10"],
])("advice: %s", (title, goal, sold, today) => {
  expect(goalAdvice(goal, sold, today).title).toBe(title);
});
