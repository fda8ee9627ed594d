/*
 * Turns one store's month into its register lines, tax summary and the facts behind the warnings.
 * Sales and purchase receipts are each read, filtered and mapped to lines, and both sets of lines
 * then feed the summary. What the filters drop isn't lost: it comes back as counts and lists
 * beside the figures. The register is opened before any read, so a store without a valid RUC fails
 * at once.
 */
import { limaDate } from "#core/calendar";
import type { SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import { mapInTurns } from "#core/inTurns";
import type { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import type { SalesService } from "#pos/sales/salesService";
import { invoiceOf } from "#purchasing/supplierInvoiceRules";
import type { InventoryService } from "#stock/inventoryService";
import type { AccountingPeriod } from "./accountingPeriodRules";
import { type CreditNote, creditNoteOf } from "./creditNoteRules";
import { storesDeclaredTogether } from "./periodWarningRules";
import { chooseDeclaredPurchases } from "./purchaseChoiceRules";
import {
  isDeclarableSale,
  isTrialDocument,
  joinPurchaseLines,
  openRegister,
  purchaseLineOf,
  salesLineOf,
} from "./registerLineRules";
import { repeatedInvoices } from "./repeatedInvoiceRules";
import { limaMonthRange, monthDigits, type TaxMonth } from "./taxMonthRules";
import { buildTaxSummary, type TaxRegime } from "./taxSummaryRules";
import { unacceptedDocumentOf } from "./unacceptedDocumentRules";

interface Books {
  readonly sales: Pick<SalesService, "getSales" | "populateSaleItems">;
  readonly saleCorrections: Pick<SaleCorrectionService, "getVoidedSales" | "findCancellation">;
  readonly inventory: Pick<InventoryService, "getPurchaseReceipts">;
}

/** What a store declares of a month. Fails with the sentence that tells what is missing for it. */
export async function loadAccountingPeriod(
  books: Books,
  tenant: Tenant,
  { year, month }: TaxMonth,
  regime: TaxRegime,
  stores: readonly Tenant[] = [],
): Promise<AccountingPeriod> {
  const { sales, inventory } = books;
  const taxMonth = { year, month };
  const register = openRegister(tenant, taxMonth);
  const range = limaMonthRange(taxMonth);

  // The whole list is kept beside the declarable one, because hasSales, the trial count and the
  // unaccepted documents are drawn from sales that the register leaves out.
  const sold = await sales.getSales(tenant.id, range);
  const declarable = sold.filter(isDeclarableSale);
  // Has to come before the lines, which carry the note's name. A voided sale keeps its full
  // amounts in its line. One declarable sale without series or correlative makes salesLineOf
  // throw, and the whole month fails with it.
  const notes = await creditNotesBySale(books, declarable);
  const salesLines = await mapInTurns(declarable, (sale) =>
    salesLineOf(sale, register, notes.get(sale.id)),
  );

  // Read without a range: repeatedInvoices needs earlier months too, to find the first time a
  // factura came in. The month is picked below by the day of entry, so a factura dated 31 August
  // and entered on 1 September counts for September.
  const receipts = await inventory.getPurchaseReceipts(tenant.id);
  const { declared, leftOut } = chooseDeclaredPurchases(
    receipts.filter((receipt) => isInMonth(invoiceOf(receipt).enteredAt, taxMonth)),
  );
  // Joined only for the register. repeatedInvoices gets the single receipts, since it compares one
  // delivery with another.
  const purchaseLines = joinPurchaseLines(
    declared.map((receipt) => purchaseLineOf(receipt, register)),
  );

  return {
    ...taxMonth,
    tenant,
    sales: salesLines,
    purchases: purchaseLines,
    summary: buildTaxSummary(taxMonth, salesLines, purchaseLines, regime),
    hasSales: sold.some(({ status }) => status !== "CANCELLED"),
    leftOut,
    repeatedInvoices: repeatedInvoices(declared, receipts),
    trialDocuments: sold.filter(isTrialDocument).length,
    unaccepted: sold.flatMap((sale) => unacceptedDocumentOf(sale) ?? []),
    creditNotes: await loadCreditNotes(books, tenant, range),
    otherStores: storesDeclaredTogether(tenant, stores),
  };
}

/** What took these sales back, in whatever month. */
async function creditNotesBySale({ saleCorrections }: Books, sales: readonly Sale[]) {
  const notes = new Map<SaleId, CreditNote>();
  for (const sale of sales) {
    if (sale.status !== "CANCELLED") continue;
    const note = creditNoteOf(await saleCorrections.findCancellation(sale.id), sale);
    // A refused note takes nothing back, so the sale's line doesn't name it.
    if (note && !note.isRefused) notes.set(sale.id, note);
  }
  return notes;
}

/**
 * Keeps refused notes, unlike creditNotesBySale: periodWarnings tells the two kinds apart by
 * isRefused.
 */
async function loadCreditNotes(
  { sales, saleCorrections }: Books,
  tenant: Tenant,
  range: ReturnType<typeof limaMonthRange>,
): Promise<CreditNote[]> {
  const notes: CreditNote[] = [];
  for (const { cancellation, sale } of await saleCorrections.getVoidedSales(tenant.id, range)) {
    // The sale gets its items before the note is worked out from it. A cancellation that comes
    // without its sale is skipped.
    const note = sale && creditNoteOf(cancellation, await sales.populateSaleItems(sale));
    if (note) notes.push(note);
  }
  return notes;
}

/** Purchases belong to the day in Lima on which their factura was entered: as a rule with the goods. */
const isInMonth = (moment: string, taxMonth: TaxMonth): boolean =>
  limaDate(moment).replaceAll("-", "").startsWith(monthDigits(taxMonth));
