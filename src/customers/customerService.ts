import type { LocalDatabase } from "#core/db/localDatabase";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { CustomerId, TenantId } from "#core/db/records/ids";

/** What a form changes; undefined empties a field. The debt is moved by sales on credit and payments alone. */
export type CustomerChanges = Partial<
  Pick<Customer, "name" | "customerType" | "creditLimit"> &
    Record<"phone" | "documentNumber" | "notes", string | undefined>
>;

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

  async addCustomer(customer: Customer): Promise<void> {
    await this.db.customers.add(customer);
  }

  /** Takes the changed fields alone: another till may have changed the others since the form was opened. */
  async changeCustomer(
    id: CustomerId,
    changes: CustomerChanges,
    tenantId: TenantId,
  ): Promise<void> {
    const { customers } = this.db;
    await this.db.transaction("rw", customers, async () => {
      const stored = await customers.get(id);
      if (!stored) throw new Error("Este cliente ya no existe: alguien lo eliminó.");
      if (stored.tenantId !== tenantId) {
        throw new Error(
          "Violacion de seguridad multi-tenant: no se puede sobrescribir cliente de otra tienda",
        );
      }
      // Dexie empties a field that is undefined, but its types don't say so.
      const update: object = { ...changes, updatedAt: new Date().toISOString() };
      await customers.update(id, update);
    });
  }
}
