import type { Tenant } from "#core/db/records/tenant";
import { demoBakeryProducts } from "./demoBakeryProducts";
import { demoCustomers } from "./demoCustomers";
import { type DemoShop, demoUsers, type StaffMember } from "./demoShop";
import { demoBranchId } from "./demoStoreIds";

/** The records of the demo bakery's second store: products, prices, customers and staff of its own. */
export type DemoBranch = Pick<DemoShop, "tenants" | "users" | "products" | "customers">;

export const buildDemoBranch = async (main: Tenant, password: string): Promise<DemoBranch> => ({
  tenants: [{ ...main, ...branch, parentTenantId: main.id }],
  users: await demoUsers(demoBranchId, staff, password),
  products: demoBakeryProducts(demoBranchId),
  customers: demoCustomers(demoBranchId),
});

const branch: Partial<Tenant> & Pick<Tenant, "id"> = {
  id: demoBranchId,
  isBranch: true,
  storeName: "La Espiguita del Parque",
  address: "Calle Las Moreras 38",
  phone: "900000011",
};

const staff: readonly StaffMember[] = [
  { id: "demo-cashier-3", name: "Nadia Campos", email: "nadia@espiguita.example", role: "CASHIER" },
  { id: "demo-cashier-4", name: "Iván Torres", email: "ivan@espiguita.example", role: "CASHIER" },
];
