import { addDays } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { divideRounded, multiplyRounded, percentOf } from "#core/db/money/numbers";
import { divideSoles, subtractSoles } from "#core/db/money/soles";
import { daysOf, firstDayOf, type GoalMonth, monthBefore } from "./goalMonthRules";

export interface MonthSales {
  readonly month: GoalMonth;
  readonly sold: Soles;
  /** 0 where the month isn't the present one. */
  readonly soldToday: Soles;
}

export interface GoalProgress {
  /** Above 100 when more was sold. */
  readonly percent: number;
  readonly isReached: boolean;
  readonly remaining: Soles;
  /** Today counts. */
  readonly daysLeft: number;
  /** What each of these days has to bring, as it was this morning: what is sold today doesn't lower it. */
  readonly dailyPace: Soles;
  /** What today still has to bring of it. */
  readonly remainingToday: Soles;
}

/** How far a month has come. A goal of 0 is none. */
export function goalProgress(
  goal: Soles,
  { month, sold, soldToday }: MonthSales,
  today: string,
): GoalProgress {
  const missingThisMorning = Math.max(0, subtractSoles(goal, subtractSoles(sold, soldToday)));
  const daysLeft = daysOf(month).filter((day) => day >= today).length;
  const dailyPace = daysLeft > 0 ? divideSoles(missingThisMorning, daysLeft) : 0;
  return {
    percent: goal > 0 ? percentOf(sold, goal) : 0,
    isReached: goal > 0 && sold >= goal,
    remaining: Math.max(0, subtractSoles(goal, sold)),
    ...{ daysLeft, dailyPace },
    remainingToday: Math.max(0, subtractSoles(dailyPace, soldToday)),
  };
}

const firstGoal: Soles = 5000;

/**
 * A tenth more than the month will bring at its pace, at least 15 % more than it has brought, in whole hundreds. Until
 * a week of it is over, the month before tells more than a few days.
 */
export function suggestedGoal(
  { month, sold }: Pick<MonthSales, "month" | "sold">,
  soldBefore: Soles,
  today: string,
): Soles {
  const isYoung = today < addDays(firstDayOf(month), 7);
  const atItsPace =
    isYoung && soldBefore > 0
      ? tenthMore(soldBefore, monthBefore(month), today)
      : tenthMore(sold, month, today);
  const stretched = multiplyRounded(sold, 1.15, 0);
  return 100 * Math.ceil(Math.max(atItsPace, stretched) / 100) || firstGoal;
}

/** A month that hasn't begun, or is over, counts whole. */
function tenthMore(sold: Soles, month: GoalMonth, today: string): Soles {
  const days = daysOf(month);
  const begun = days.filter((day) => day <= today).length || days.length;
  return divideRounded(multiplyRounded(sold, 11 * days.length, 2), 10 * begun, 0);
}
