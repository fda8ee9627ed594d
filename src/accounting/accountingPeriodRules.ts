import { storeDisplayName } from "#app/widgets/displayNameRules";
import type { Tenant } from "#core/db/records/tenant";
import type { CreditNote } from "./creditNoteRules";
import type { LeftOutPurchases } from "./purchaseChoiceRules";
import type { SirePurchaseLine, SireSalesLine } from "./registerLineRules";
import type { RepeatedInvoice } from "./repeatedInvoiceRules";
import type { TaxMonth } from "./taxMonthRules";
import type { TaxSummary } from "./taxSummaryRules";
import type { UnacceptedDocument } from "./unacceptedDocumentRules";

/** Everything that one store declares of a month, as it was loaded at once. Figures and files are made from it. */
export interface AccountingPeriod extends TaxMonth {
  readonly tenant: Tenant;
  readonly sales: readonly SireSalesLine[];
  readonly purchases: readonly SirePurchaseLine[];
  readonly summary: TaxSummary;
  /** Whether anything was sold, with whatever document. */
  readonly hasSales: boolean;
  readonly leftOut: LeftOutPurchases;
  readonly repeatedInvoices: readonly RepeatedInvoice[];
  /** How many boletas and facturas have no tax value. */
  readonly trialDocuments: number;
  readonly unaccepted: readonly UnacceptedDocument[];
  /** Those of the month, also refused ones, whenever what they take back was sold. */
  readonly creditNotes: readonly CreditNote[];
  /** The names of those that declare under the same RUC. */
  readonly otherStores: readonly string[];
}

/** In files of a store that hasn't got one. */
export const rucOrPlaceholder = ({ taxId }: Pick<Tenant, "taxId">): string =>
  taxId || "20000000001";

/** What a store's figures are headed with, where others declare under the same RUC. */
export const declaringStoreName = (
  tenant: Tenant,
  otherStores: readonly string[],
): string | null => (otherStores.length > 0 ? storeDisplayName(tenant) : null);
