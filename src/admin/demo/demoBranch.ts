/*
 * Assembles the branch from the main store's record and from lists looked up by the branch id.
 */
import type { Tenant } from "#core/db/records/tenant";
import { demoBakeryProducts } from "./demoBakeryProducts";
import { demoCustomers } from "./demoCustomers";
import { type DemoShop, demoUsers, type StaffMember } from "./demoShop";
import { demoBranchId } from "./demoStoreIds";
import { demoWorkshop } from "./demoWorkshop";

/** The demo bakery's second store, with products, prices, recipes, customers and staff of its own. */
export async function buildDemoBranch(main: Tenant, password: string): Promise<DemoShop> {
  // Built once and shared with the workshop below, because a second call would give the products
  // other ids.
  const products = demoBakeryProducts(demoBranchId);
  // The branch starts as a copy of the main store, so a field that isn't replaced here carries
  // over. The parent link is set last.
  return {
    tenants: [{ ...main, ...branch, parentTenantId: main.id }],
    users: await demoUsers(demoBranchId, staff, password),
    products,
    ...demoWorkshop(demoBranchId, products),
    customers: demoCustomers(demoBranchId),
  };
}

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
