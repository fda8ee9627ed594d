import type { DeviceId, TenantId } from "#core/db/records/ids";

/** The till whose shifts somebody asks for. */
export interface AuditTillFilter {
  readonly terminalId: DeviceId;
  readonly terminalName: string;
  /** "ALL" for a till of no store. */
  readonly storeId: TenantId | "ALL";
}

let pending: AuditTillFilter | null = null;

/** Leaves the filter for the audit, which takes it when it opens next. */
export function setPendingAuditFilter(filter: AuditTillFilter): void {
  pending = filter;
}

export function takePendingAuditFilter(): AuditTillFilter | null {
  const taken = pending;
  pending = null;
  return taken;
}
