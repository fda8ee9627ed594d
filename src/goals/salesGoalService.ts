import { addDays, limaDate } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { SalesGoal } from "#core/db/records/salesGoal";
import type { User } from "#core/db/records/user";
import { generateUuid } from "#core/uuid";
import { firstDayOf, type GoalMonth, monthAfter } from "./goalMonthRules";
import {
  type GoalEntry,
  goalEntryProblem,
  goalOfMonth,
  goalRefusal,
  newestGoal,
} from "./goalRules";

/** The store that somebody works for, and the one that he looks at: often the same. */
export interface LookedAtStore {
  readonly currentStoreId: TenantId;
  readonly storeId: TenantId;
}

/** What a store wants to sell in a month, and what it sold. */
export class SalesGoalService {
  constructor(private readonly db: LocalDatabase) {}

  /** The oldest first, without those that were cancelled. */
  async getStoreSalesForMonth(storeId: TenantId, month: GoalMonth): Promise<Sale[]> {
    const firstDay = firstDayOf(month);
    // In UTC the last evening is on the next month's first day already.
    const end = addDays(firstDayOf(monthAfter(month)), 1);
    const around = await this.db.sales
      .where("[tenantId+createdAt]")
      .between([storeId, firstDay], [storeId, end])
      .toArray();
    const isOfMonth = (day: string) => day.slice(0, 7) === firstDay.slice(0, 7);
    return around.filter(
      ({ status, createdAt }) => status === "COMPLETED" && isOfMonth(limaDate(createdAt)),
    );
  }

  async getStoreGoal(store: LookedAtStore, month: GoalMonth): Promise<SalesGoal | null> {
    return this.findGoal(store, (goals) => goalOfMonth(goals, month));
  }

  /** Who answers for the store, whatever the month. */
  async getSupervisor(store: LookedAtStore): Promise<User | null> {
    const goal = await this.findGoal(store, newestGoal);
    return (goal?.supervisorId && (await this.db.users.get(goal.supervisorId))) || null;
  }

  /** Sets the goal of a month, or changes what is given of it. It stays the record of the store that set it first. */
  async saveGoal(
    store: LookedAtStore,
    month: GoalMonth,
    changes: Partial<GoalEntry>,
    user: User,
  ): Promise<void> {
    const { currentStoreId, storeId } = store;
    const refusal = goalRefusal(user, currentStoreId, storeId);
    if (refusal) throw new Error(refusal);
    await this.db.transaction("rw", this.db.salesGoals, async () => {
      const now = new Date().toISOString();
      const goal: SalesGoal = {
        id: generateUuid(),
        tenantId: currentStoreId,
        storeId,
        ...month,
        targetAmount: 0,
        supervisorId: "",
        createdAt: now,
        ...(await this.getStoreGoal(store, month)),
        ...changes,
        updatedAt: now,
      };
      const problem = goalEntryProblem(goal);
      if (problem) throw new Error(problem);
      await this.db.salesGoals.put(goal);
    });
  }

  /** A store's own goals count before those that the current store set for it. */
  private async findGoal(
    { currentStoreId, storeId }: LookedAtStore,
    pick: (goals: readonly SalesGoal[]) => SalesGoal | undefined,
  ): Promise<SalesGoal | null> {
    for (const tenantId of new Set([storeId, currentStoreId])) {
      const goal = pick(await this.db.salesGoals.where({ tenantId, storeId }).toArray());
      if (goal) return goal;
    }
    return null;
  }
}
