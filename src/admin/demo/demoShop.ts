import { limaDate } from "#core/calendar";
import type { Customer } from "#core/db/records/customer";
import type { Product } from "#core/db/records/product";
import type { Supplier } from "#core/db/records/supplier";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { createPasswordHash } from "#core/device/passwordHash";
import { generateUuid } from "#core/uuid";
import { isManagerRole } from "../staff/roleRules";
import { demoBakeryProducts } from "./demoBakeryProducts";
import { demoDebtors } from "./demoCustomers";
import { demoEvents, demoPacks } from "./demoPacks";
import { withDemoPictures } from "./demoPictures";
import { demoProducts } from "./demoProduct";
import { demoBakeryId } from "./demoStoreIds";
import { demoStores } from "./demoStores";
import { boughtGoods, demoSuppliers, groceriesSupplierId } from "./demoSuppliers";
import { type DemoWorkshop, demoWorkshop } from "./demoWorkshop";

/** Every record of the demo shop, by the name of its table. */
export interface DemoShop extends DemoWorkshop {
  readonly tenants: readonly Tenant[];
  readonly users: readonly User[];
  readonly products: readonly Product[];
  readonly customers: readonly Customer[];
  /** The main store keeps them for the whole business. */
  readonly suppliers?: readonly Supplier[];
}

/**
 * The first demo bakery with staff, ready to be sold from, and with what the plain one lacks: dollars, something sold
 * by weight, a package with a barcode of its own, a cake in two sizes, and packs. All staff share the password; a manager's belongs to his online
 * account, which the caller creates.
 */
export async function buildDemoShop(password: string): Promise<DemoShop> {
  const bakery = demoStores().filter((store) => store.id === demoBakeryId);
  const products = [...demoBakeryProducts(demoBakeryId), ...specialProducts()];
  const today = limaDate(new Date());
  return {
    tenants: bakery.map((store) => ({
      ...store,
      ...tryingOut,
      activeModules: [...(store.activeModules ?? []), "COMBOS"],
      comboEvents: demoEvents(today),
    })),
    users: await demoUsers(demoBakeryId, staff, password),
    products: [...products, ...demoPacks(demoBakeryId, products, today)],
    ...demoWorkshop(demoBakeryId, products),
    customers: demoDebtors(),
    suppliers: demoSuppliers(),
  };
}

const tryingOut: Partial<Tenant> = {
  isSandbox: true,
  enableDualCurrency: true,
  exchangeRateBuy: 3.75,
  exchangeRateSell: 3.78,
};

const specialProducts = (): Product[] =>
  withDemoPictures(
    demoProducts(demoBakeryId, [
      {
        name: "Bizcochos por kilo",
        category: "Pan Dulce",
        price: 22,
        costPrice: 9.5,
        currentStock: 8.5,
        isProducedInHouse: true,
        unit: "KG",
        allowFractionalSale: true,
        saleMode: "QUANTITY",
      },
      {
        name: "Agua Mineral 625 ml",
        category: "Bebidas",
        price: 1.5,
        costPrice: 0.9,
        currentStock: 72,
        barcode: "7750001000013",
        brand: "Cumbre Clara",
        supplierId: groceriesSupplierId,
        packagings: [
          {
            id: generateUuid(),
            name: "Six pack",
            unitsPerPackage: 6,
            price: 8,
            barcode: "7750001000020",
          },
        ],
      },
      {
        name: "Torta Helada",
        category: "Pastelería",
        price: 38,
        costPrice: 15,
        currentStock: 60,
        isProducedInHouse: true,
        brand: "La Espiguita",
        saleMode: "SIZES",
        packagings: [
          { id: generateUuid(), name: "Mediana", unitsPerPackage: 1, price: 38 },
          { id: generateUuid(), name: "Grande", unitsPerPackage: 1, price: 56 },
        ],
      },
      ...boughtGoods,
    ]),
  );

export type StaffMember = Pick<User, "id" | "name" | "email" | "role" | "allowedModules">;

const staff: readonly StaffMember[] = [
  { id: "demo-admin", name: "Elena Rojas", email: "elena@espiguita.example", role: "ADMIN" },
  {
    id: "demo-supervisor",
    name: "Marco Salas",
    email: "marco@espiguita.example",
    role: "SUPERVISOR",
    allowedModules: ["POS", "SALES", "SHIFT_AUDIT", "CASH_MOVEMENT", "INVENTORY", "SALES_GOALS"],
  },
  { id: "demo-cashier-1", name: "Rosa Quispe", email: "rosa@espiguita.example", role: "CASHIER" },
  { id: "demo-cashier-2", name: "Diego Flores", email: "diego@espiguita.example", role: "CASHIER" },
  {
    id: "demo-baker",
    name: "Tomás Huanca",
    email: "tomas@espiguita.example",
    role: "BAKER",
    allowedModules: ["PRODUCTION", "INVENTORY"],
  },
];

/** Staff records of a store. Only whoever isn't a manager signs in with a password that the record knows. */
export const demoUsers = (
  tenantId: User["tenantId"],
  people: readonly StaffMember[],
  password: string,
): Promise<User[]> =>
  Promise.all(
    people.map(async (person) => ({
      ...person,
      tenantId,
      ...(!isManagerRole(person.role) && (await createPasswordHash(password))),
      createdAt: new Date().toISOString(),
    })),
  );
