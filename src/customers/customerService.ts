import type { LocalDatabase } from "#core/db/localDatabase";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { TenantId } from "#core/db/records/ids";

/** The people and businesses that a store sells to by name, and what they paid of their debts. */
export class CustomerService {
  constructor(private readonly db: LocalDatabase) {}

  async getCustomers(tenantId: TenantId): Promise<Customer[]> {
    return tenantId ? this.db.customers.where("tenantId").equals(tenantId).toArray() : [];
  }

  /** The newest first. */
  async getCustomerPayments(tenantId: TenantId): Promise<CustomerPayment[]> {
    if (!tenantId) return [];
    return this.db.customerPayments
      .where("tenantId")
      .equals(tenantId)
      .reverse()
      .sortBy("createdAt");
  }

  /** Creates the customer or replaces the record, except for what the customer owes. */
  async saveCustomer(customer: Customer): Promise<void> {
    const { customers } = this.db;
    await this.db.transaction("rw", customers, async () => {
      const stored = await customers.get(customer.id);
      if (stored && stored.tenantId !== customer.tenantId) {
        throw new Error(
          "Violacion de seguridad multi-tenant: no se puede sobrescribir cliente de otra tienda",
        );
      }
      await customers.put({ ...customer, ...(stored && debtOf(stored)) });
    });
  }
}

/** Moved by sales on credit and payments alone: a form may have been open since before the last one. */
function debtOf(customer: Customer): Partial<Customer> {
  const { currentBalance, creditOpeningBalance, creditOpeningAt } = customer;
  return {
    currentBalance,
    ...(creditOpeningBalance !== undefined && { creditOpeningBalance }),
    ...(creditOpeningAt !== undefined && { creditOpeningAt }),
  };
}
