import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, TenantId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import type { SalesService } from "#pos/sales/salesService";
import { isLiveBilling, issuesDemonstrations } from "./billingModeRules";
import { simulateSunatIssue } from "./demo/demoIssue";

/** Gives a new sale the electronic fields that it is stored with. */
export class DocumentIssuer {
  constructor(
    private readonly db: LocalDatabase,
    private readonly sales: Pick<SalesService, "updateSale">,
  ) {}

  /**
   * A real document waits to be sent; a demonstration is accepted at once. The store's record is read here, not
   * taken from a screen: a live store must not hand out demonstrations because its screen started slowly.
   */
  async issueDocument(sale: Sale): Promise<Sale> {
    if (sale.documentType === "NOTA_VENTA") return sale;

    const store = await this.db.tenants.get(sale.tenantId);
    if (isLiveBilling(store)) {
      return {
        ...sale,
        sunatStatus: "PENDIENTE_ENVIO",
        isSimulation: false,
        ...(store?.sunatEnvironment === "BETA" && { isTestDocument: true }),
      };
    }
    const customer = sale.customerId ? await this.db.customers.get(sale.customerId) : undefined;
    const issuer = fallbackTenant(store, sale.tenantId, sale.createdAt);
    return { ...sale, ...(await simulateSunatIssue(sale, issuer, customer ?? null)) };
  }

  /** Makes the demonstration of a stored sale, again or for the first time. */
  async issueDemonstration(sale: Sale): Promise<void> {
    const store = await this.db.tenants.get(sale.tenantId);
    if (!store || !issuesDemonstrations(store)) {
      throw new Error("No se encontro la empresa para emitir el comprobante");
    }
    const issue = await simulateSunatIssue(sale, store, null);
    await this.sales.updateSale(sale.id, issue, store.id);
  }
}

/** A store without any data, for a document that can't wait until the store's record is here. */
const fallbackTenant = (
  tenant: Tenant | null | undefined,
  tenantId: TenantId,
  now: IsoTime,
): Tenant =>
  tenant ?? {
    id: tenantId,
    businessName: "",
    tradeName: "",
    taxId: "",
    address: "",
    city: "",
    phone: "",
    paperWidth: "80mm",
    createdAt: now,
    updatedAt: now,
  };
