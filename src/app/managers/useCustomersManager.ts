/*
 * Loads a store's customers and then their debt payments through two record hooks, and hands out
 * both row lists with their reload functions and a save that goes through the service registry.
 */
import { serviceRegistry } from "#app/serviceRegistry";
import type { Customer } from "#core/db/records/customer";
import type { TenantId } from "#core/db/records/ids";
import { customerPaymentSource, customerSource } from "./recordSources";
import { useStoreRecords } from "./useStoreRecords";

/** The customers of the store and what they paid of their debts. */
export function useCustomersManager(storeId: TenantId | null) {
  const customers = useStoreRecords(customerSource, storeId);
  // The hook has to run on each render, so the wait is expressed by its argument: null until
  // `hasAll` is true, then the store's id.
  const payments = useStoreRecords(customerPaymentSource, customers.hasAll ? storeId : null);

  return {
    customers: customers.rows,
    customerPayments: payments.rows,
    reloadCustomers: customers.reload,
    reloadCustomerPayments: payments.reload,
    async handleSaveCustomer(customer: Customer): Promise<void> {
      await serviceRegistry.customers.saveCustomer(customer);
      // Reached only once the save has resolved; a rejected save skips the reload and goes to the
      // caller.
      await customers.reload();
    },
  };
}

export type CustomersManager = ReturnType<typeof useCustomersManager>;
