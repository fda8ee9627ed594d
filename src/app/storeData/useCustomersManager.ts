import type { TenantId } from "#core/db/records/ids";
import { customerPaymentSource, customerSource } from "./recordSources";
import { useStoreRecords } from "./useStoreRecords";

/** The customers of the store and what they paid of their debts. */
export function useCustomersManager(storeId: TenantId | null) {
  const customers = useStoreRecords(customerSource, storeId);
  const payments = useStoreRecords(customerPaymentSource, customers.hasAll ? storeId : null);

  return {
    customers: customers.rows,
    customerPayments: payments.rows,
    /** All of both are here. */
    hasCustomers: payments.hasAll,
  };
}
