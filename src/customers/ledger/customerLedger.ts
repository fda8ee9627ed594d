import type { LocalDatabase } from "#core/db/localDatabase";
import type { Soles } from "#core/db/money/cents";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { CustomerId, IsoTime, TenantId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import {
  buildCustomerLedger,
  buildCustomerLedgers,
  type CreditLedger,
  type CustomerLedger,
  creditLedger,
  creditPaymentMethods,
  derivedOpeningBalance,
} from "./ledgerRules";

/**
 * What explains a debt. Whatever changes one does so in a transaction over these: first `ensureCreditOpeningBalance`, then
 * the change, then `refreshCustomerBalance`.
 */
export const creditLedgerTables = [
  "sales",
  "customers",
  "customerPayments",
] as const satisfies readonly (keyof LocalDatabase)[];

export async function loadCustomerChecked(
  db: LocalDatabase,
  tenantId: TenantId,
  customerId: CustomerId,
): Promise<Customer> {
  assertStore(tenantId);
  const customer = await db.customers.get(customerId);
  if (!customer) throw new Error("El cliente no existe");
  if (customer.tenantId !== tenantId) {
    throw new Error("Violacion de seguridad multi-tenant: el cliente pertenece a otra tienda");
  }
  return customer;
}

export function assertStore(tenantId: TenantId): void {
  if (tenantId.trim()) return;
  throw new Error("Violacion de seguridad multi-tenant: tenantId invalido o ausente");
}

interface CreditRecords {
  /** Those of which he can have taken a part on credit: a regular customer has thousands of others. */
  readonly sales: readonly Sale[];
  readonly payments: readonly CustomerPayment[];
}

export async function loadCustomerCreditRecords(
  db: LocalDatabase,
  tenantId: TenantId,
  customerId: CustomerId,
): Promise<CreditRecords> {
  const salesPaidBy = (method: Sale["paymentMethod"]) =>
    db.sales.where("[customerId+paymentMethod]").equals([customerId, method]).toArray();
  const [sales, payments] = await Promise.all([
    Promise.all(creditPaymentMethods.map(salesPaidBy)),
    db.customerPayments.where("customerId").equals(customerId).toArray(),
  ]);
  const isOwn = (record: Sale | CustomerPayment) => record.tenantId === tenantId;
  return { sales: sales.flat().filter(isOwn), payments: payments.filter(isOwn) };
}

export async function loadCustomerLedger(
  db: LocalDatabase,
  tenantId: TenantId,
  customerId: CustomerId,
): Promise<CustomerLedger> {
  const customer = await loadCustomerChecked(db, tenantId, customerId);
  const { sales, payments } = await loadCustomerCreditRecords(db, tenantId, customerId);
  return { customer, ledger: buildCustomerLedger(customer, sales, payments) };
}

/** Fixes, once and for all, what the customer owed before the records that explain his debt. */
export async function ensureCreditOpeningBalance(
  db: LocalDatabase,
  tenantId: TenantId,
  customerId: CustomerId,
  now: IsoTime,
): Promise<Customer> {
  const customer = await loadCustomerChecked(db, tenantId, customerId);
  if (customer.creditOpeningBalance !== undefined) return customer;

  const { sales, payments } = await loadCustomerCreditRecords(db, tenantId, customerId);
  const explained = creditLedger(customerId, sales, payments);
  const fixed: Customer = {
    ...customer,
    creditOpeningBalance: derivedOpeningBalance(customer.currentBalance ?? 0, explained),
    creditOpeningAt: customer.createdAt ?? now,
    updatedAt: now,
  };
  await db.customers.put(fixed);
  return fixed;
}

/** Stores what the customer owes by now. */
export async function refreshCustomerBalance(
  db: LocalDatabase,
  tenantId: TenantId,
  customerId: CustomerId,
  now: IsoTime,
): Promise<CreditLedger> {
  const { customer, ledger } = await loadCustomerLedger(db, tenantId, customerId);
  await storeBalance(db, customer, ledger.balance, now);
  return ledger;
}

export async function storeBalance(
  db: LocalDatabase,
  customer: Customer,
  currentBalance: Soles,
  now: IsoTime,
): Promise<void> {
  if (customer.currentBalance === currentBalance) return;
  await db.customers.put({ ...customer, currentBalance, updatedAt: now });
}

/** Of every customer of the store. A screen takes them from the frame's lists instead: `buildCustomerLedgers`. */
export async function allCustomerLedgers(
  db: LocalDatabase,
  tenantId: TenantId,
): Promise<CustomerLedger[]> {
  assertStore(tenantId);
  const [customers, payments, sales] = await Promise.all([
    db.customers.where("tenantId").equals(tenantId).toArray(),
    db.customerPayments.where("tenantId").equals(tenantId).toArray(),
    db.sales.where("paymentMethod").anyOf(creditPaymentMethods).toArray(),
  ]);
  const own = sales.filter((sale) => sale.tenantId === tenantId);
  return buildCustomerLedgers(customers, own, payments);
}
