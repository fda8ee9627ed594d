import type { DocumentType } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";

type BillingSettings = Pick<Tenant, "sunatBillingMode" | "isSandbox"> | null | undefined;

/** Whether boletas and facturas are real. In any other store they are demonstrations. */
export const isLiveBilling = (tenant: BillingSettings): boolean =>
  tenant?.sunatBillingMode === "LIVE";

/** Whether the store's boletas and facturas are made up, for trying things out. */
export const issuesDemonstrations = (tenant: BillingSettings): boolean =>
  !isLiveBilling(tenant) && electronicDocumentsEnabled(tenant);

/** A real business without live billing issues notas de venta only. */
export const electronicDocumentsEnabled = (tenant: BillingSettings): boolean =>
  !tenant || isLiveBilling(tenant) || tenant.isSandbox !== false;

/** Stores that hand out notas de venta only, although their business issues real documents in another one. */
export const storesWithoutBilling = <Store extends BillingSettings>(
  business: readonly Store[],
): Store[] =>
  business.some(isLiveBilling)
    ? business.filter((store) => !electronicDocumentsEnabled(store))
    : [];

export const allowedDocumentTypes = (tenant: BillingSettings): readonly DocumentType[] =>
  electronicDocumentsEnabled(tenant) ? ["BOLETA", "FACTURA", "NOTA_VENTA"] : ["NOTA_VENTA"];

export const defaultDocumentType = (
  tenant: BillingSettings,
  preferred: DocumentType = "BOLETA",
): DocumentType => (allowedDocumentTypes(tenant).includes(preferred) ? preferred : "NOTA_VENTA");
