import type { Authorizer } from "#access/approvals/approvalRules";
import { approvalTables, consumeApproval } from "#access/approvals/authorization";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Soles } from "#core/db/money/cents";
import type { IsoTime } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { SaleTransactionRequest } from "#pos/sales/saleRequestRules";
import { type SalesService, type StoredSale, saleTransactionTables } from "#pos/sales/salesService";
import {
  creditLedgerTables,
  ensureCreditOpeningBalance,
  loadCustomerCreditRecords,
  storeBalance,
} from "../ledger/customerLedger";
import { buildCustomerLedger, type CustomerLedger } from "../ledger/ledgerRules";
import { checkCreditLimit, overLimitMessage } from "./creditSaleRules";

/** What the transaction around `creditSaleTransaction` covers. */
export const creditSaleTables = [
  ...new Set([...saleTransactionTables, ...creditLedgerTables, ...approvalTables]),
] as const satisfies readonly (keyof LocalDatabase)[];

export interface StoredCreditSale extends StoredSale {
  /** What the customer owes from now on. */
  readonly balance: Soles;
}

/**
 * Stores a sale on credit and what its customer then owes. Without somebody who allowed more, his limit is asked again:
 * he can have bought at another till since. A code that was typed for it is used up.
 */
export async function creditSaleTransaction(
  db: LocalDatabase,
  salesService: Pick<SalesService, "processSaleTransaction">,
  request: SaleTransactionRequest,
  approver: Authorizer | null,
  now: IsoTime,
  leftAhead: Soles = 0,
): Promise<StoredCreditSale> {
  const { tenantId, sale } = request;
  const customer = await ensureCreditOpeningBalance(db, tenantId, sale.customerId ?? "", now);
  // Read once: a regular customer has taken hundreds of sales on credit.
  const before = await loadCustomerCreditRecords(db, tenantId, customer.id);
  if (approver) {
    await consumeApproval(db, undefined, approver);
  } else {
    const ledger = buildCustomerLedger(customer, before.sales, before.payments);
    if (isOverLimit({ customer, ledger }, sale, leftAhead)) throw new Error(overLimitMessage);
  }
  const approved: Partial<Sale> = approver
    ? { creditLimitApprovedById: approver.id, creditLimitApprovedByName: approver.name }
    : {};
  const stored = await salesService.processSaleTransaction({
    ...request,
    sale: { ...sale, ...approved },
  });
  const sales = [...before.sales, stored.sale];
  const { balance } = buildCustomerLedger(customer, sales, before.payments);
  await storeBalance(db, customer, balance, now);
  return { ...stored, balance };
}

/** Who left the money for this very sale before takes no credit, although it may have covered an older debt. */
export const isOverLimit = (
  { customer, ledger }: CustomerLedger,
  { totalAmount }: Pick<Sale, "totalAmount">,
  leftAhead: Soles = 0,
): boolean =>
  leftAhead < totalAmount &&
  !checkCreditLimit(customer.creditLimit, ledger.balance, totalAmount, ledger.favorBalance)
    .withinLimit;
