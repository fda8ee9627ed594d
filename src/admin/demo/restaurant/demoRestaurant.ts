/*
 * Puts a whole restaurant together for one moment: the business, its staff, menu, stations, floor
 * and open accounts. Products and stations are made first, because the accounts look up their
 * dishes in those same lists and are routed by them. Fixed ids tie the parts together: the
 * accounts name their waiters by the ids in the staff list, and the PINs are handed out by a
 * waiter's place in demoWaiters.
 */
import { waiterDeviceModules } from "#access/deviceState/waiterPinRules";
import { hashWaiterPin } from "#access/deviceState/waiterPins";
import type { DeviceId, IsoTime } from "#core/db/records/ids";
import type { Product } from "#core/db/records/product";
import type { Tenant } from "#core/db/records/tenant";
import type { User } from "#core/db/records/user";
import { demoUsers, type StaffMember } from "../demoShop";
import { demoRestaurantId } from "../demoStoreIds";
import { restaurantAccounts } from "./restaurantAccounts";
import { restaurantFloor } from "./restaurantFloor";
import { restaurantKitchens, restaurantOptions } from "./restaurantKitchens";
import { restaurantMenu } from "./restaurantMenu";

/** Every record of the demo restaurant, by the name of its table. */
export interface DemoRestaurant {
  readonly tenants: readonly Tenant[];
  readonly users: readonly User[];
  readonly products: readonly Product[];
  /**
   * Lets a caller walk through the tables by name. Those not listed above are typed as plain
   * objects, so code that reads their fields has to cast them first.
   */
  readonly [entity: string]: readonly object[];
}

interface RestaurantOptions {
  readonly password: string;
  /** Of its waiters, in their order. */
  readonly pins: readonly string[];
  /**
   * Becomes the device of the evening's orders, lines and kitchen tickets.
   */
  readonly tillId: DeviceId;
  /**
   * The accounts count their minutes back from this time, and the other records take it as their
   * time of change.
   */
  readonly now: IsoTime;
}

/** A restaurant in the middle of an evening. */
export async function buildDemoRestaurant(options: RestaurantOptions): Promise<DemoRestaurant> {
  const { password, pins, tillId, now } = options;
  const products = restaurantMenu();
  const stations = restaurantKitchens(now);
  return {
    tenants: [{ ...restaurant, createdAt: now, updatedAt: now }],
    users: await withPins(await demoUsers(demoRestaurantId, staff, password), pins),
    products,
    stations,
    modifierGroups: restaurantOptions(now),
    ...restaurantFloor(now),
    ...restaurantAccounts({ products, stations, deviceId: tillId, now }),
  };
}

/**
 * Adds to a waiter the fields that hashWaiterPin returns, and leaves the other users as they are.
 */
const withPins = (users: readonly User[], pins: readonly string[]): Promise<User[]> =>
  Promise.all(
    users.map(async (user) => {
      // Somebody who isn't a waiter gets index -1, and pins[-1] is undefined, so no PIN is set.
      // The same happens to a waiter for whom the list is too short. The second waiter has index 1
      // and gets the second PIN.
      const pin = pins[demoWaiters.findIndex(({ id }) => id === user.id)];
      return pin ? { ...user, ...(await hashWaiterPin(pin)) } : user;
    }),
  );

const restaurant: Omit<Tenant, "createdAt" | "updatedAt"> = {
  id: demoRestaurantId,
  businessName: "RESTAURANTE BRASA Y LIMON S.A.C.",
  tradeName: "Brasa y Limón",
  taxId: "20000000052",
  address: "Jr. Las Parrillas 215",
  city: "Lima",
  phone: "900000052",
  ticketSlogan: "Del mar a la parrilla",
  ticketFooter: "¡Vuelva pronto!",
  businessType: "RESTAURANTE",
  isSandbox: true,
  currencySymbol: "S/",
  paperWidth: "80mm",
  kitchenDelivery: "SCREEN",
  sendsToKitchen: true,
  activeModules: [
    ...["POS", "SALON", "SALES", "SALES_GOALS", "SHIFT_AUDIT", "PRODUCTS", "INVENTORY"],
    ...["RECEPTION", "PHYSICAL_INVENTORY", "AUDIT_HUB", "SALES_ANALYTICS", "CRM", "REPORTS"],
    ...["USERS", "ACCOUNTING"],
  ],
};

/**
 * The constant type keeps the role as the literal WAITER instead of widening it to a string.
 */
const waiter = { role: "WAITER", allowedModules: waiterDeviceModules } as const;

/**
 * Their order decides who gets which PIN. It must stand above staff, which copies it while the
 * module loads.
 */
export const demoWaiters: readonly StaffMember[] = [
  { id: "demo-waiter-1", name: "Lucía Mendoza", email: "lucia@brasa.example", ...waiter },
  { id: "demo-waiter-2", name: "Renzo Palacios", email: "renzo@brasa.example", ...waiter },
];

/**
 * Some ids are used by name elsewhere: the cashier's for the counter order, the admin's as the
 * creator of the lunch. Change them together.
 */
const staff: readonly StaffMember[] = [
  {
    id: "demo-restaurant-admin",
    name: "Carmen Ríos",
    email: "carmen@brasa.example",
    role: "ADMIN",
  },
  {
    id: "demo-restaurant-supervisor",
    name: "Hugo Valdez",
    email: "hugo@brasa.example",
    role: "SUPERVISOR",
    allowedModules: ["POS", "SALON", "SALES", "SHIFT_AUDIT", "CASH_MOVEMENT", "INVENTORY"],
  },
  {
    id: "demo-restaurant-cashier",
    name: "Milagros Soto",
    email: "milagros@brasa.example",
    role: "CASHIER",
    allowedModules: ["POS", "SALON", "SALES", "SHIFT_AUDIT", "CASH_MOVEMENT"],
  },
  ...demoWaiters,
];
