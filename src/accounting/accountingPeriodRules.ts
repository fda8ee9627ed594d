import type { Tenant } from "#core/db/records/tenant";
import type { MonthCreditNotes } from "./creditNoteRules";
import type { LeftOutPurchases } from "./purchaseChoiceRules";
import type { SirePurchaseLine, SireSalesLine } from "./registerLineRules";
import type { TaxMonth } from "./taxMonthRules";
import type { TaxSummary } from "./taxSummaryRules";

/** Everything that one store declares of a month, as it was loaded at once. Figures and files are made from it. */
export interface AccountingPeriod extends TaxMonth {
  readonly tenant: Tenant;
  readonly sales: readonly SireSalesLine[];
  readonly purchases: readonly SirePurchaseLine[];
  readonly summary: TaxSummary;
  readonly leftOut: LeftOutPurchases;
  readonly creditNotes: MonthCreditNotes;
  /** The names of those that declare under the same RUC. */
  readonly otherStores: readonly string[];
}

/** In files of a store that hasn't got one. */
export const rucOrPlaceholder = ({ taxId }: Pick<Tenant, "taxId">): string =>
  taxId || "20000000001";
