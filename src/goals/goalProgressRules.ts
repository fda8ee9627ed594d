import type { Soles } from "#core/db/money/cents";
import { divideRounded, multiplyRounded, percentOf } from "#core/db/money/numbers";
import { divideSoles, subtractSoles } from "#core/db/money/soles";
import { daysOf, type GoalMonth } from "./goalMonthRules";

export interface GoalProgress {
  /** Above 100 when more was sold. */
  readonly percent: number;
  readonly isReached: boolean;
  readonly remaining: Soles;
  /** Today counts. */
  readonly daysLeft: number;
  /** What each of these days has to bring; 0 when no day is left. */
  readonly dailyPace: Soles;
}

/** How far a month has come. A goal of 0 is none. */
export function goalProgress(
  goal: Soles,
  sold: Soles,
  month: GoalMonth,
  today: string,
): GoalProgress {
  const remaining = Math.max(0, subtractSoles(goal, sold));
  const daysLeft = daysOf(month).filter((day) => day >= today).length;
  return {
    percent: goal > 0 ? percentOf(sold, goal) : 0,
    isReached: goal > 0 && sold >= goal,
    remaining,
    daysLeft,
    dailyPace: daysLeft > 0 ? divideSoles(remaining, daysLeft) : 0,
  };
}

const firstGoal: Soles = 5000;

/** A tenth more than the month will bring at its pace, at least 15 % more than it has brought, in whole hundreds. */
export function suggestedGoal(sold: Soles, month: GoalMonth, today: string): Soles {
  if (sold <= 0) return firstGoal;
  const days = daysOf(month);
  const begun = days.filter((day) => day <= today).length || days.length;
  const atThisPace = divideRounded(multiplyRounded(sold, 11 * days.length, 2), 10 * begun, 0);
  const stretched = multiplyRounded(sold, 1.15, 0);
  return 100 * Math.ceil(Math.max(atThisPace, stretched) / 100);
}
