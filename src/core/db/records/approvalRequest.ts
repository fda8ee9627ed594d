import type { ApprovalRequestId, DeviceId, IsoTime, TenantId, UserId } from "./ids";
import type { GuardedAction } from "./tenant";

export interface ApprovalRequest {
  readonly id: ApprovalRequestId;
  readonly tenantId: TenantId;
  readonly action: ApprovalAction;
  /** The values that tell the operation: the approval counts for exactly these. */
  readonly payload: Readonly<Record<string, unknown>>;
  readonly summary: string;
  readonly reason: string;
  readonly requestedById: UserId;
  readonly requestedByName: string;
  readonly terminalId?: DeviceId;
  readonly status: "PENDING" | "APPROVED" | "REJECTED" | "APPLIED" | "FAILED";
  readonly deviceId: DeviceId;
  readonly requestedAt: IsoTime;
  readonly decidedById?: UserId;
  readonly decidedByName?: string;
  readonly decidedAt?: IsoTime;
  readonly decisionNote?: string;
  readonly appliedAt?: IsoTime;
  readonly applyError?: string;
}

export type ApprovalAction = GuardedAction | "KIOSK_EXIT" | "DEVICE_ACCESS" | "MASS_DELETION";
