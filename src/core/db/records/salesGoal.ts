import type { Soles } from "../money/cents";
import type { IsoTime, TenantId, UserId } from "./ids";

/** What a store wants to sell in a month. */
export interface SalesGoal {
  readonly id: string;
  /** The store where it was set first: the main one may set a branch's. */
  readonly tenantId: TenantId;
  /** The store whose sales count. */
  readonly storeId: TenantId;
  /** Who answers for it. */
  readonly supervisorId: UserId;
  /** From 1 to 12. */
  readonly month: number;
  readonly year: number;
  readonly targetAmount: Soles;
  readonly createdAt: IsoTime;
  readonly updatedAt: IsoTime;
}
