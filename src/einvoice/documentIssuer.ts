import type { LocalDatabase } from "#core/db/localDatabase";
import type { Sale } from "#core/db/records/sale";
import { fallbackTenant } from "#pos/sales/posSaleBuilder";
import { isLiveBilling } from "./billingModeRules";
import { simulateSunatIssue } from "./demo/demoIssue";

/** Gives a new sale the electronic fields that it is stored with. */
export class DocumentIssuer {
  constructor(private readonly db: LocalDatabase) {}

  /**
   * A real document waits to be sent; a demonstration is accepted at once. The store's record is read here, not
   * taken from a screen: a live store must not hand out demonstrations because its screen started slowly.
   */
  async issueDocument(sale: Sale): Promise<Sale> {
    if (sale.documentType === "NOTA_VENTA") return sale;

    const store = await this.db.tenants.get(sale.tenantId);
    if (isLiveBilling(store)) {
      return { ...sale, sunatStatus: "PENDIENTE_ENVIO", isSimulation: false };
    }
    const customer = sale.customerId ? await this.db.customers.get(sale.customerId) : undefined;
    const issuer = fallbackTenant(store, sale.tenantId, sale.createdAt);
    return { ...sale, ...(await simulateSunatIssue(sale, issuer, customer ?? null)) };
  }
}
