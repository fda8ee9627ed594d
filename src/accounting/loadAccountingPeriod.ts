import { limaDate } from "#core/calendar";
import type { Tenant } from "#core/db/records/tenant";
import { mapInTurns } from "#core/inTurns";
import type { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import type { SalesService } from "#pos/sales/salesService";
import type { InventoryService } from "#stock/inventoryService";
import type { AccountingPeriod } from "./accountingPeriodRules";
import { sumCreditNotes } from "./creditNoteRules";
import { storesDeclaredTogether } from "./periodWarningRules";
import { chooseDeclaredPurchases } from "./purchaseChoiceRules";
import { isDeclarableSale, openRegister, purchaseLineOf, salesLineOf } from "./registerLineRules";
import { limaMonthRange, monthDigits, type TaxMonth } from "./taxMonthRules";
import { buildTaxSummary, type TaxRegime } from "./taxSummaryRules";

interface Books {
  readonly sales: Pick<SalesService, "getSales">;
  readonly saleCorrections: Pick<SaleCorrectionService, "getVoidedSales">;
  readonly inventory: Pick<InventoryService, "getPurchaseReceipts">;
}

/** What a store declares of a month. Fails with the sentence that tells what is missing for it. */
export async function loadAccountingPeriod(
  { sales, saleCorrections, inventory }: Books,
  tenant: Tenant,
  { year, month }: TaxMonth,
  regime: TaxRegime,
  stores: readonly Tenant[] = [],
): Promise<AccountingPeriod> {
  const taxMonth = { year, month };
  const register = openRegister(tenant, taxMonth);
  const range = limaMonthRange(taxMonth);

  const declarable = (await sales.getSales(tenant.id, range)).filter(isDeclarableSale);
  const salesLines = await mapInTurns(declarable, (sale) => salesLineOf(sale, register));

  const receipts = await inventory.getPurchaseReceipts(tenant.id);
  const { declared, leftOut } = chooseDeclaredPurchases(
    receipts.filter(({ createdAt }) => isInMonth(createdAt, taxMonth)),
  );
  const purchaseLines = declared.map((receipt) => purchaseLineOf(receipt, register));

  return {
    ...taxMonth,
    tenant,
    sales: salesLines,
    purchases: purchaseLines,
    summary: buildTaxSummary(taxMonth, salesLines, purchaseLines, regime),
    leftOut,
    creditNotes: sumCreditNotes(await saleCorrections.getVoidedSales(tenant.id, range)),
    otherStores: storesDeclaredTogether(tenant, stores),
  };
}

/** Purchases belong to the day in Lima on which they came in. */
const isInMonth = (moment: string, taxMonth: TaxMonth): boolean =>
  limaDate(moment).replaceAll("-", "").startsWith(monthDigits(taxMonth));
