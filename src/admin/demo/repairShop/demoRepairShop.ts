import type { Customer } from "#core/db/records/customer";
import type { IsoTime } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { generateUuid } from "#core/uuid";
import { demoUsers, type StaffMember } from "../demoShop";
import { demoRepairShopId } from "../demoStoreIds";
import { repairShopShelf } from "./repairShopShelf";

/** By the names of their tables. */
export interface DemoRepairShop {
  readonly tenants: readonly Tenant[];
  readonly users: readonly User[];
  readonly products: readonly Product[];
  readonly customers: readonly Customer[];
}

/** A repair workshop with its people and its shelf. Its orders are told by whoever knows its past. */
export async function buildDemoRepairShop(password: string, now: IsoTime): Promise<DemoRepairShop> {
  return {
    tenants: [{ ...repairShop, createdAt: now, updatedAt: now }],
    users: await demoUsers(demoRepairShopId, staff, password),
    products: repairShopShelf(),
    customers: customersOf(now),
  };
}

const repairShop: Omit<Tenant, "createdAt" | "updatedAt"> = {
  id: demoRepairShopId,
  businessName: "TECNO RESCATE E.I.R.L.",
  tradeName: "Tecno Rescate",
  taxId: "20000000125",
  address: "Av. Los Circuitos 318, stand 12",
  city: "Lima",
  phone: "900000125",
  ticketSlogan: "Reparamos lo que usas todos los días",
  ticketFooter: "¡Gracias por su confianza!",
  businessType: "TECNOLOGIA",
  isSandbox: true,
  currencySymbol: "S/",
  paperWidth: "80mm",
  activeModules: [
    ...["POS", "SERVICE_ORDERS", "SALES", "SALES_GOALS", "SHIFT_AUDIT", "PRODUCTS", "INVENTORY"],
    ...["RECEPTION", "PHYSICAL_INVENTORY", "AUDIT_HUB", "SALES_ANALYTICS", "CRM", "FIADOS"],
    ...["REPORTS", "USERS", "ACCOUNTING"],
  ],
};

const atTheBench = ["POS", "SERVICE_ORDERS", "SALES", "SHIFT_AUDIT", "CASH_MOVEMENT", "CRM"];

const staff: readonly StaffMember[] = [
  {
    id: "demo-repairs-admin",
    name: "Patricia Luna",
    email: "patricia@rescate.example",
    role: "ADMIN",
  },
  {
    id: "demo-repairs-supervisor",
    name: "Bruno Tello",
    email: "bruno@rescate.example",
    role: "SUPERVISOR",
    allowedModules: [...atTheBench, "INVENTORY", "PRODUCTS"],
  },
  {
    id: "demo-repairs-technician",
    name: "Joel Ramírez",
    email: "joel@rescate.example",
    role: "CASHIER",
    allowedModules: atTheBench,
  },
];

/** With what they may owe: some are known for years. */
const people: readonly (readonly [name: string, document: string, phone: string, limit: number])[] =
  [
    ["Fabiola Reyes", "99000021", "900000621", 300],
    ["Milena Torres", "99000022", "900000622", 300],
    ["Wilmer Chávez", "99000023", "900000623", 0],
    ["Óscar Linares", "99000024", "900000624", 150],
    ["Gladys Poma", "99000025", "900000625", 0],
    ["Raúl Cisneros", "99000026", "900000626", 0],
    ["Nora Villegas", "99000027", "900000627", 0],
    ["Comercial Andes Sur S.A.C.", "20000000133", "900000628", 1000],
  ];

/** They came once or twice in the last months. */
const walkIns = [
  ...["Abel Quiroz", "Beatriz Salas", "César Yupanqui", "Diana Montes", "Edwin Rojas"],
  ...["Flor Camacho", "Gino Barreto", "Hilda Tapia", "Iris Valverde", "Jaime Cueto"],
  ...["Karen Solís", "Leonel Ayala", "Marisol Pinedo", "Néstor Cárdenas", "Olga Ureta"],
  ...["Percy Manrique", "Rocío Alfaro", "Sandro Vega", "Teresa Lazo", "Víctor Huerta"],
];

const customersOf = (now: IsoTime): Customer[] =>
  [
    ...people,
    ...walkIns.map(
      (name, index) => [name, `${99000031 + index}`, `${900000631 + index}`, 0] as const,
    ),
  ].map(([name, documentNumber, phone, creditLimit]) => ({
    id: generateUuid(),
    tenantId: demoRepairShopId,
    name,
    customerType: documentNumber.length === 11 ? "WHOLESALE" : "RETAIL",
    documentNumber,
    phone,
    creditLimit,
    currentBalance: 0,
    creditOpeningBalance: 0,
    creditOpeningAt: now,
    createdAt: now,
    updatedAt: now,
  }));
