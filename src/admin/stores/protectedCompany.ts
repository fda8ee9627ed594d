import type { TenantId } from "#core/db/records/ids";
import { usualPlatformCompanyId } from "./platformCompanyId";

/** Settings of the installation. */
export interface ProtectedCompany {
  /** Where the application falls back to, and where the platform's own people go when their store is deleted. */
  readonly mainTenantId: TenantId;
  /** Empty where there is none. */
  readonly secondTenantId: TenantId;
}

export const protectedCompany: ProtectedCompany = {
  mainTenantId: import.meta.env.VITE_MAIN_TENANT_ID || usualPlatformCompanyId,
  secondTenantId: import.meta.env.VITE_PROTECTED_TENANT_ID ?? "",
};

export const mainTenantId = protectedCompany.mainTenantId;

/** Refuses to delete the company that runs the platform. */
export function assertNotProtectedTenant(
  storeId: TenantId,
  { mainTenantId, secondTenantId } = protectedCompany,
): void {
  if (storeId && (storeId === mainTenantId || storeId === secondTenantId)) {
    throw new Error(
      "Operacion bloqueada por seguridad: No se puede eliminar la empresa principal protegida NUBREL S.A.C",
    );
  }
}
