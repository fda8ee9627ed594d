import type { LocalDatabase } from "#core/db/localDatabase";
import type { TenantId } from "#core/db/records/ids";
import type { SunatEnvironment } from "#core/db/records/tenant";
import { readStoredJson, writeStored } from "#core/device/browserStorage";

/** Already on devices in shops. */
const storageKey = "vendrix.sunatEnvironment.v1";

/** In which environment of the tax authority each store works, also where its record doesn't say so. */
export class SunatEnvironments {
  constructor(private readonly db: LocalDatabase) {}

  /** The store's record decides: no register goes on in simulation after the business went live. */
  async resolveSunatEnvironment(tenantId: TenantId): Promise<SunatEnvironment | undefined> {
    const tenant = await this.db.tenants.get(tenantId);
    const remembered = readRemembered()[tenantId];
    const current = tenant?.sunatEnvironment;
    if (!isEnvironment(current)) return remembered;
    if (current !== remembered) this.rememberSunatEnvironment(tenantId, current);
    return current;
  }

  rememberSunatEnvironment(tenantId: TenantId, environment: SunatEnvironment): void {
    const all = { ...readRemembered(), [tenantId]: environment };
    writeStored("localStorage", storageKey, JSON.stringify(all));
  }

  async saveTenantSunatEnvironment(
    tenantId: TenantId,
    sunatEnvironment: SunatEnvironment,
  ): Promise<void> {
    await this.db.tenants
      .where("id")
      .equals(tenantId)
      .filter((tenant) => tenant.sunatEnvironment !== sunatEnvironment)
      .modify({ sunatEnvironment, updatedAt: new Date().toISOString() });
  }
}

function readRemembered(): Readonly<Record<TenantId, SunatEnvironment>> {
  const entries = Object.entries(Object(readStoredJson(storageKey)));
  return Object.fromEntries(
    entries.flatMap(([tenantId, value]) => (isEnvironment(value) ? [[tenantId, value]] : [])),
  );
}

const isEnvironment = (value: unknown): value is SunatEnvironment =>
  value === "BETA" || value === "PRODUCCION" || value === "SIMULACION";
