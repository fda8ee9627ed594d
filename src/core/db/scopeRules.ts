import type { TenantId } from "#core/db/records/ids";

/** Whose accounts, tables or repair orders are meant. Both are the store's id: it keeps them itself. */
export interface Scope {
  readonly tenantId: TenantId;
  readonly storeId: TenantId;
}

export function assertScope({ tenantId, storeId }: Scope): void {
  if (tenantId.trim() && storeId.trim()) return;
  throw new Error("Violacion de seguridad multi-tenant: falta el negocio o la tienda");
}

export const isInScope = (record: Scope, scope: Scope): boolean =>
  Boolean(record.tenantId && record.storeId) &&
  record.tenantId === scope.tenantId &&
  record.storeId === scope.storeId;
