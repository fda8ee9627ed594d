import { debtsToCount, workOffArrivals } from "#core/db/arrivedRecords";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Customer } from "#core/db/records/customer";
import { deviceOf } from "#core/sync/syncDevice";
import { creditLedgerTables, loadCustomerCreditRecords } from "./customerLedger";
import { buildCustomerLedger } from "./ledgerRules";

/**
 * Works out anew what the customers owe of whom something arrived: two tills that sold to one of them each knew only
 * their own sale. Answers how many balances said otherwise. All devices write the same, so no time is written with it.
 * Each does so for its own store: of others the backend takes no balance from it.
 */
export const countArrivedDebts = (db: LocalDatabase): Promise<number> =>
  workOffArrivals(db, debtsToCount, creditLedgerTables, async (ids) => {
    const storeId = deviceOf(db).storeId();
    const stored = await db.customers.bulkGet(ids);
    const customers = stored.flatMap((one) => (one?.tenantId === storeId ? one : []));
    const counted = await Promise.all(customers.map((one) => withCountedBalance(db, one)));
    const corrected = counted.filter((customer, index) => customer !== customers[index]);
    await db.customers.bulkPut(corrected);
    return corrected.length;
  });

/** Until a customer's debt from before is fixed, his balance is all that tells it. */
async function withCountedBalance(db: LocalDatabase, customer: Customer): Promise<Customer> {
  if (customer.creditOpeningBalance === undefined) return customer;
  const { sales, payments } = await loadCustomerCreditRecords(db, customer.tenantId, customer.id);
  const { balance } = buildCustomerLedger(customer, sales, payments);
  return balance === customer.currentBalance ? customer : { ...customer, currentBalance: balance };
}
