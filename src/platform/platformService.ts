import { callDeviceProcedure } from "#access/terminals/deviceProcedures";
import { type InviteAnswer, inviteTenantAdmin } from "#admin/staff/adminInvitations";
import { chainStoreIds, storeGroupOf } from "#admin/stores/storeScopeRules";
import { failed } from "#core/answer";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { DeviceId, TenantId } from "#core/db/records/ids";
import type { IgvPeriod, Tenant } from "#core/db/records/tenant";
import { updateTenantKeepingSync } from "#core/db/storeGroup";
import { syncStateKey } from "#core/db/syncState";
import { toCamelKeys } from "#core/device/keyCase";
import { syncStore } from "#core/sync/syncCycle";
import type { AuditEntry, PeriodBounds } from "./activity/activityRules";
import { downloadBusiness } from "./downloadBusiness";
import { type PlatformMetrics, parsePlatformMetrics } from "./health/platformMetricRules";
import { mergePlatformTenants, type PlatformTenantRow } from "./platformDirectory";
import { type DeviceSyncHealth, parseSyncHealth, type SyncHealth } from "./syncHealthRules";

const longestWaitMs = 5000;

export interface AuditPageQuery {
  readonly limit: number;
  /** The last line of the page before. */
  readonly before: Pick<AuditEntry, "createdAt" | "id"> | null;
  readonly bounds: PeriodBounds;
  /** Every kind when it is empty. */
  readonly actions: readonly string[];
  readonly search: string;
}

const entriesOf = (answer: unknown): AuditEntry[] =>
  Array.isArray(answer) ? (toCamelKeys(answer) as AuditEntry[]) : [];

/** The backend's answer to everybody else: also to whose device is trusted no more, or who was taken off the list. */
export const notOwnerText = "Solo la plataforma puede hacer esto.";

/** What whoever runs the platform decides about businesses, and what the backend tells those who look after tills. */
export class PlatformService {
  constructor(
    private readonly db: LocalDatabase,
    private readonly call: typeof callDeviceProcedure = callDeviceProcedure,
    private readonly sync: typeof syncStore = syncStore,
  ) {}

  /**
   * Brings the list of all businesses to this computer, and those that were registered here without connection to the
   * others. `ownStoreId`: the platform's own company.
   */
  async refreshTenants(ownStoreId: TenantId): Promise<void> {
    await this.sendNewBusinesses(await this.db.tenants.toCollection().primaryKeys());
    const rows = await this.call("platform_list_tenants", {});
    await mergePlatformTenants(
      this.db,
      Array.isArray(rows) ? (rows as PlatformTenantRow[]) : [],
      ownStoreId,
    );
  }

  /** Brings all of a business here, to look into it. */
  downloadBusiness(storeId: TenantId): Promise<void> {
    return downloadBusiness(storeId, this.db);
  }

  /** No other sync runs for a store that nobody has open. What doesn't get through goes next time. */
  private async sendNewBusinesses(storeIds: readonly TenantId[]): Promise<void> {
    const keys = storeIds.map((id) => syncStateKey("tenants", id, id));
    const known = await this.db.syncState.bulkGet(keys);
    const added = storeIds.filter((_, index) => !known[index]);
    for (const storeId of added) {
      const { success } = await this.sync(storeId, this.db);
      if (!success) return;
    }
  }

  async setTenantModules(tenantId: TenantId, modules: readonly string[]): Promise<void> {
    await this.sendNewBusinesses([tenantId]);
    await this.call("platform_set_modules", { p_tenant_id: tenantId, p_modules: modules });
    await this.applyToChain(tenantId, { activeModules: modules });
  }

  /** The backend answers the schedule as it is stored. */
  async setIgvSchedule(
    tenantId: TenantId,
    schedule: readonly IgvPeriod[],
    reason: string,
  ): Promise<void> {
    await this.sendNewBusinesses([tenantId]);
    const parameters = { p_tenant_id: tenantId, p_schedule: schedule, p_reason: reason };
    const stored = await this.call("platform_set_igv_schedule", parameters);
    if (!Array.isArray(stored)) throw new Error("La nube no devolvio el calendario de IGV");
    await this.applyToChain(tenantId, { igvSchedule: stored as IgvPeriod[] });
  }

  /** A trial becomes a real business, with its RUC. An administrator without e-mail gets one that he reads. */
  async setTenantReal(
    tenant: Pick<Tenant, "id" | "taxId">,
    taxId: string,
    adminEmail: string,
  ): Promise<void> {
    const { id } = tenant;
    await this.sendNewBusinesses([id]);
    if (taxId !== tenant.taxId) await this.setTaxId(tenant, taxId);
    const email = adminEmail.trim() || null;
    await this.call("platform_set_tenant_real", { p_tenant_id: id, p_admin_email: email });
    await this.applyToChain(id, { isSandbox: false });
  }

  /** Branches that had the old number get the new one, too. */
  private async setTaxId(
    { id, taxId: before }: Pick<Tenant, "id" | "taxId">,
    taxId: string,
  ): Promise<void> {
    const hasOldNumber = (store: Tenant) => store.id === id || store.taxId === before;
    const stores = storeGroupOf(id, await this.db.tenants.toArray()).filter(hasOldNumber);
    for (const store of stores) {
      await this.call("platform_set_tenant_tax_id", { p_tenant_id: store.id, p_ruc: taxId });
    }
    await this.changeChain(id, (store) => (hasOldNumber(store) ? { taxId } : {}));
  }

  /** The businesses that are kept apart, under "Otros". */
  async listOtherBusinesses(): Promise<TenantId[]> {
    const ids = await this.call("platform_list_other_businesses", {});
    return Array.isArray(ids) ? ids.filter((id) => typeof id === "string") : [];
  }

  async setOtherBusiness(tenantId: TenantId, isOther: boolean): Promise<void> {
    await this.sendNewBusinesses([tenantId]);
    await this.call("platform_set_other_business", { p_tenant_id: tenantId, p_other: isOther });
  }

  /** The domain of accounts that enter without e-mail; null where there is none. */
  async getTestDomain(): Promise<string | null> {
    const domain = await this.call("platform_test_domain", {});
    return typeof domain === "string" && domain ? domain : null;
  }

  /** The address of a business's administrator, whom the backend knows best: of a new business this computer does. */
  async findAdministrator(tenantId: TenantId): Promise<string | null> {
    const email = await this.call("platform_admin_email", { p_tenant_id: tenantId });
    if (typeof email === "string" && email) return email;
    const people = await this.db.users.where({ tenantId }).sortBy("createdAt");
    return people.find((person) => person.role === "ADMIN" && person.email)?.email ?? null;
  }

  /** Lets the administrator of a business in: the one with this address, or the one who is known. */
  async inviteAdministrator(tenantId: TenantId, email?: string): Promise<InviteAnswer> {
    const known = email ?? (await this.findAdministrator(tenantId));
    return known
      ? inviteTenantAdmin(tenantId, known, this.db)
      : failed("Este negocio no tiene un administrador con correo.");
  }

  async getMetrics(): Promise<PlatformMetrics> {
    return parsePlatformMetrics(await this.call("platform_metrics", {}));
  }

  /** The latest lines about one business and its branches. */
  async listAuditLog(tenantId: TenantId, limit: number): Promise<AuditEntry[]> {
    const parameters = { p_tenant_id: tenantId, p_limit: limit };
    return entriesOf(await this.call("platform_list_audit", parameters));
  }

  /** The lines of all businesses, the newest first, behind `before`. */
  async listAuditPage({ before, bounds, ...query }: AuditPageQuery): Promise<AuditEntry[]> {
    return entriesOf(
      await this.call("platform_list_audit_page", {
        p_tenant_id: null,
        p_limit: query.limit,
        p_before_at: before?.createdAt ?? null,
        p_before_id: before?.id ?? null,
        p_from: bounds.from,
        p_to: bounds.to,
        p_actions: query.actions.length > 0 ? query.actions : null,
        p_search: query.search.trim() || null,
      }),
    );
  }

  /** Of all devices that the caller runs. */
  async getSyncHealth(): Promise<SyncHealth> {
    return parseSyncHealth(await this.call("platform_sync_health", {}));
  }

  /** The same for a question that somebody waits to answer: nothing when nobody knows, or not in time. */
  async fetchReports(): Promise<readonly DeviceSyncHealth[]> {
    const patience = new Promise<null>((resolve) => setTimeout(resolve, longestWaitMs, null));
    const health = await Promise.race([this.getSyncHealth().catch(() => null), patience]);
    return health?.devices ?? [];
  }

  /** What the device last reported; null when nobody knows, or not in time. */
  async fetchDeviceSyncHealth(id: DeviceId): Promise<DeviceSyncHealth | null> {
    return (await this.fetchReports()).find(({ terminalId }) => terminalId === id) ?? null;
  }

  private applyToChain(tenantId: TenantId, changes: Partial<Tenant>): Promise<void> {
    return this.changeChain(tenantId, () => changes);
  }

  /** Takes over what the backend did to a business. Nothing of it is sent as a change of this computer. */
  private async changeChain(
    tenantId: TenantId,
    changesOf: (tenant: Tenant) => Partial<Tenant>,
  ): Promise<void> {
    const { db } = this;
    const tenants = await db.tenants.toArray();
    await db.transaction("rw", db.tenants, db.syncState, async () => {
      for (const id of chainStoreIds(tenantId, tenants)) {
        await updateTenantKeepingSync(
          db,
          id,
          (tenant) => tenant && { ...tenant, ...changesOf(tenant) },
        );
      }
    });
  }
}
