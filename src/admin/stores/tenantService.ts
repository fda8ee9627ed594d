import { limaDate } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Soles } from "#core/db/money/cents";
import type { TenantId, UserId } from "#core/db/records/ids";
import type { Product, RawMaterial } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { generateUuid } from "#core/uuid";
import { demoBakeryId } from "../demo/demoStoreIds";
import type { TenantChanges } from "../settings/settingsFormRules";
import type { UserService } from "../staff/userService";
import { copyProducts } from "./copyProducts";
import { deleteTenantChain } from "./deleteTenantChain";
import { type StoreSummary, summarizeStore, sumSalesBefore } from "./storeSummaries";

/** A further store of a business, with what it starts with. */
export interface NewBranchStore {
  readonly newBranchTenant: Tenant;
  readonly adminUser: User;
  readonly catalogOption: "COPY_ZERO_STOCK" | "CLEAN";
  /** The store whose products are copied: the one where the dialog was opened. */
  readonly parentTenantId: TenantId;
}

export const emailTakenMessage =
  "Este correo ya pertenece a otro usuario. Usa un correo distinto o agrega la tienda como sucursal desde la cuenta existente.";

/** The stores on this device. */
export class TenantService {
  constructor(
    private readonly db: LocalDatabase,
    private readonly users: UserService,
  ) {}

  getAllTenants(): Promise<Tenant[]> {
    return this.db.tenants.toArray();
  }

  getTenantById(id: TenantId): Promise<Tenant | undefined> {
    return this.db.tenants.get(id);
  }

  getUserById(id: UserId): Promise<User | null> {
    return this.users.getUserById(id);
  }

  /** Changes these settings in the record as it is by now: others may have changed the rest meanwhile. */
  async saveTenant(id: TenantId, changes: TenantChanges): Promise<void> {
    const updatedAt = new Date().toISOString();
    const updated = await this.db.tenants.update(id, { ...changes, updatedAt });
    if (!updated) throw new Error("No se encontro la tienda para guardar la configuracion.");
  }

  async updateTenantModules(id: TenantId, activeModules: readonly string[]): Promise<void> {
    await this.db.tenants.update(id, { activeModules, updatedAt: new Date().toISOString() });
  }

  /** A new business with its administrator, and with sample products when asked for. */
  async createTenant(tenant: Tenant, adminUser: User, withSamples: boolean): Promise<Tenant[]> {
    const { db } = this;
    const ofBakery = db.products.where({ tenantId: demoBakeryId });
    const copiesBakery =
      withSamples && tenant.businessType === "PANADERIA" && (await ofBakery.count()) > 0;
    const samples = withSamples && !copiesBakery ? await loadSamples(tenant) : [];
    await db.transaction("rw", db.tenants, db.users, db.products, db.rawMaterials, async () => {
      if (await this.users.isEmailRegistered(adminUser.email)) throw new Error(emailTakenMessage);
      await db.tenants.add(tenant);
      await db.users.add(adminUser);
      await db.products.bulkAdd(samples);
      if (copiesBakery) await this.copyDemoBakery(tenant.id);
    });
    return this.getAllTenants();
  }

  /** A branch with its administrator and products. The business's tax settings hold there from the start. */
  async createBranchStore(branch: NewBranchStore): Promise<void> {
    const { db } = this;
    const { newBranchTenant, adminUser, catalogOption, parentTenantId } = branch;
    await db.transaction("rw", db.tenants, db.users, db.products, async () => {
      const root = await db.tenants.get(newBranchTenant.parentTenantId ?? parentTenantId);
      await db.tenants.add({
        ...newBranchTenant,
        ...(root?.igvSchedule && { igvSchedule: root.igvSchedule }),
        ...(root?.isSandbox === false && { isSandbox: false }),
      });
      await db.users.add(adminUser);
      if (catalogOption !== "COPY_ZERO_STOCK") return;
      const products = await db.products.where({ tenantId: parentTenantId }).toArray();
      await db.products.bulkAdd(copyProducts(products, newBranchTenant.id, () => 0));
    });
  }

  /** Erases the store from this device, and its branches with it. */
  deleteTenantPermanently(id: TenantId): Promise<void> {
    return deleteTenantChain(this.db, id);
  }

  async getChainStoreSummaries(rootId: TenantId, activeId: TenantId): Promise<StoreSummary[]> {
    if (!rootId) return [];
    const tenants = await this.getAllTenants();
    const chain = tenants.filter(({ id, parentTenantId }) => [id, parentTenantId].includes(rootId));
    return this.buildSummaries(chain, activeId);
  }

  async getAllStoreSummaries(activeId: TenantId): Promise<StoreSummary[]> {
    return this.buildSummaries(await this.getAllTenants(), activeId);
  }

  /** The active store first, the others as they come. */
  async buildSummaries(tenants: readonly Tenant[], activeId: TenantId): Promise<StoreSummary[]> {
    const today = limaDate(Date.now());
    const summaries = await Promise.all(
      tenants.map((tenant) => summarizeStore(this.db, tenant, activeId, today)),
    );
    return summaries.sort((a, b) => Number(b.isActive) - Number(a.isActive));
  }

  /** What these stores sold in all the time before a day in Lima. Long histories take a while. */
  sumSalesBefore(day: string, storeIds: readonly TenantId[], signal: AbortSignal): Promise<Soles> {
    return sumSalesBefore(this.db, day, storeIds, signal);
  }

  private async copyDemoBakery(storeId: TenantId): Promise<void> {
    const { db } = this;
    const ofBakery = { tenantId: demoBakeryId };
    const products = await db.products.where(ofBakery).toArray();
    await db.products.bulkAdd(copyProducts(products, storeId, (product) => product.currentStock));
    const materials = await db.rawMaterials.where(ofBakery).toArray();
    await db.rawMaterials.bulkAdd(materials.map((material) => copyMaterial(material, storeId)));
  }
}

/** Their lists are long, and hardly anybody founds a business. */
const loadSamples = async (tenant: Tenant): Promise<Product[]> =>
  (await import("../demo/sampleProducts")).sampleProducts(tenant);

function copyMaterial(material: RawMaterial, tenantId: TenantId): RawMaterial {
  const now = new Date().toISOString();
  return { ...material, id: generateUuid(), tenantId, createdAt: now, updatedAt: now };
}
