import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { Soles } from "#core/db/money/cents";
import type { TenantId } from "#core/db/records/ids";
import type { SalesGoal } from "#core/db/records/salesGoal";
import type { User } from "#core/db/records/user";
import { type GoalMonth, monthBefore } from "./goalMonthRules";
import {
  type CashierRanking,
  cashierRankings,
  type DaySales,
  dailySalesEvolution,
  salesTotal,
} from "./monthSalesRules";
import type { LookedAtStore } from "./salesGoalService";

export interface StoreMonth {
  readonly month: GoalMonth;
  readonly goal: SalesGoal | null;
  readonly supervisor: User | null;
  readonly sold: Soles;
  readonly days: readonly DaySales[];
  readonly rankings: readonly CashierRanking[];
}

/**
 * A store's month as it is stored. Until another month is here, the one before stays, which says by itself which it is;
 * nobody sees the figures of another store.
 */
export function useStoreMonth({ currentStoreId, storeId }: LookedAtStore, month: GoalMonth) {
  const [attempt, setAttempt] = useState(0);
  const answer = useLiveQuery(async () => {
    try {
      return { storeId, shown: await readStoreMonth({ currentStoreId, storeId }, month) };
    } catch (error) {
      console.error("[metas] No se pudo leer el mes:", error);
      return { storeId, shown: null };
    }
  }, [currentStoreId, storeId, month.year, month.month, attempt]);
  const shown = answer?.storeId === storeId ? answer.shown : undefined;
  return {
    /** Undefined while the store is being read, null when it could not be read. */
    shown,
    tryAgain: () => setAttempt((count) => count + 1),
  };
}

/** What a store sold in the month before; undefined while it is being read. */
export const useSoldBefore = (storeId: TenantId, month: GoalMonth): Soles | undefined =>
  useLiveQuery(async () => {
    const { salesGoals } = serviceRegistry;
    try {
      return salesTotal(await salesGoals.getStoreSalesForMonth(storeId, monthBefore(month)));
    } catch (error) {
      console.error("[metas] No se pudo leer el mes anterior:", error);
      return 0;
    }
  }, [storeId, month.year, month.month]);

async function readStoreMonth(store: LookedAtStore, month: GoalMonth): Promise<StoreMonth> {
  const { salesGoals } = serviceRegistry;
  const [goal, supervisor, sales] = await Promise.all([
    salesGoals.getStoreGoal(store, month),
    salesGoals.getSupervisor(store),
    salesGoals.getStoreSalesForMonth(store.storeId, month),
  ]);
  return {
    month,
    goal,
    supervisor,
    sold: salesTotal(sales),
    days: dailySalesEvolution(sales, month),
    rankings: cashierRankings(sales),
  };
}
