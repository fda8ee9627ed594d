import { limaDate } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { multiplySoles } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import type { SalesGoal } from "#core/db/records/salesGoal";
import { monthOfDay } from "#goals/goalMonthRules";
import { salesTotal } from "#goals/monthSalesRules";
import { SeededRandom } from "./seededRandom";
import { daysOfPast, limaMoment, type PastStore } from "./storePast";

/** What was hoped for, as a part of what came: some months fell short, others brought more. */
const hopes = [0.92, 1.12, 0.97, 1.06, 0.85] as const;

/** A goal for every month of the past, and for this one a tenth more than it brought a year ago. */
export function setGoals(store: PastStore, sales: readonly Sale[], today: string): SalesGoal[] {
  const { tenant, administrator } = store;
  const random = new SeededRandom([tenant.id, "goals"].join());
  const soldIn = (month: string): Soles =>
    salesTotal(
      sales.filter(
        ({ status, createdAt }) =>
          status === "COMPLETED" && limaDate(createdAt).slice(0, 7) === month,
      ),
    );

  const months = new Set(daysOfPast(today).map((day) => day.slice(0, 7)));
  return [...months].map((month, index) => {
    const isRunning = month === today.slice(0, 7);
    const hoped = isRunning
      ? multiplySoles(soldIn(`${Number(month.slice(0, 4)) - 1}${month.slice(4)}`), 1.1)
      : multiplySoles(soldIn(month), hopes[index % hopes.length] ?? 1);
    const setAt = limaMoment(`${month}-01`, 8 * 60, random.whole(0, 59));
    return {
      id: random.uuid(),
      tenantId: tenant.id,
      storeId: tenant.id,
      supervisorId: administrator.id,
      ...monthOfDay(`${month}-01`),
      targetAmount: 10 * Math.ceil(hoped / 10),
      createdAt: setAt,
      updatedAt: setAt,
    };
  });
}
