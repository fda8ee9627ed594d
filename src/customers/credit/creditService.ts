import type { Actor, Authorization, Authorizer } from "#access/approvals/approvalRules";
import { verifyVoidCode } from "#access/approvals/voidCodeSecret";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Soles } from "#core/db/money/cents";
import type { CustomerId, TenantId } from "#core/db/records/ids";
import { type SaleTransactionRequest, validateSaleInput } from "#pos/sales/saleRequestRules";
import type { SalesService } from "#pos/sales/salesService";
import {
  allCustomerLedgers,
  creditLedgerTables,
  ensureCreditOpeningBalance,
  loadCustomerLedger,
  refreshCustomerBalance,
} from "../ledger/customerLedger";
import type { CustomerLedger } from "../ledger/ledgerRules";
import { approvesCreditLimit, overLimitMessage, validateCreditSale } from "./creditSaleRules";
import {
  creditSaleTables,
  creditSaleTransaction,
  isOverLimit,
  type StoredCreditSale,
} from "./creditSaleTransaction";

export interface CreditSale {
  /** From `buildCreditSaleRequest`. */
  readonly input: SaleTransactionRequest;
  readonly actor: Actor;
  /** The 4 digits of an administrator; only looked at when the sale passes the customer's limit. */
  readonly authorization?: Authorization | undefined;
  /** What the customer left for this very sale before. */
  readonly leftAhead?: Soles | undefined;
}

export interface RecordedCreditSale extends StoredCreditSale {
  /** Who allowed it although it passes the customer's limit. */
  readonly limitApprovedBy: Authorizer | null;
}

/** Sales that a customer takes now and pays later, and what he owes for them. */
export class CreditService {
  constructor(
    private readonly db: LocalDatabase,
    private readonly sales: Pick<SalesService, "processSaleTransaction">,
  ) {}

  getCreditLedgers(tenantId: TenantId): Promise<CustomerLedger[]> {
    const { db } = this;
    return db.transaction("r", creditLedgerTables, async () => allCustomerLedgers(db, tenantId));
  }

  getCustomerLedger(tenantId: TenantId, customerId: CustomerId): Promise<CustomerLedger> {
    const { db } = this;
    return db.transaction("r", creditLedgerTables, async () =>
      loadCustomerLedger(db, tenantId, customerId),
    );
  }

  /** Works out the stored balance anew. */
  async recalculateCustomerBalance(tenantId: TenantId, customerId: CustomerId): Promise<Soles> {
    const { db } = this;
    const now = new Date().toISOString();
    return db.transaction("rw", creditLedgerTables, async () => {
      await ensureCreditOpeningBalance(db, tenantId, customerId, now);
      return (await refreshCustomerBalance(db, tenantId, customerId, now)).balance;
    });
  }

  /** Charges a cart to what the customer owes, or changes nothing. The sale it gives back is the one to print. */
  async recordCreditSale(creditSale: CreditSale): Promise<RecordedCreditSale> {
    const { db, sales } = this;
    const limitApprovedBy = await this.prepareCreditSale(creditSale);
    const now = new Date().toISOString();
    const stored = await db.transaction("rw", creditSaleTables, async () =>
      creditSaleTransaction(db, sales, creditSale.input, limitApprovedBy, now),
    );
    return { ...stored, limitApprovedBy };
  }

  /**
   * Checks a sale on credit before the transaction that stores it. Answers who allows that it passes the customer's
   * limit, for `creditSaleTransaction`; null within it.
   */
  async prepareCreditSale(creditSale: CreditSale): Promise<Authorizer | null> {
    const { input, actor, authorization, leftAhead } = creditSale;
    validateSaleInput(input);
    const { tenantId, sale } = input;
    const problem = validateCreditSale(sale);
    if (problem) throw new Error(problem);

    const debt = await this.getCustomerLedger(tenantId, sale.customerId ?? "");
    return isOverLimit(debt, sale, leftAhead)
      ? this.resolveLimitApprover(tenantId, actor, authorization)
      : null;
  }

  async resolveLimitApprover(
    tenantId: TenantId,
    actor: Actor,
    authorization: Authorization | undefined,
  ): Promise<Authorizer> {
    if (approvesCreditLimit(actor.role)) return { id: actor.id, name: actor.name };
    if (authorization?.kind === "CODE") {
      return verifyVoidCode(this.db, tenantId, authorization.code);
    }
    throw new Error(overLimitMessage);
  }
}
