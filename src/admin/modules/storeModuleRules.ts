/*
 * Decides which modules are switched on in a store, from its trade and its own module list.
 * `presence` sorts the modules into groups, and `isModuleEnabledForTenant` settles the trade rules
 * before it looks at the list. A missing or empty list means that nothing was chosen: gated
 * modules then stay on, except production outside bakeries, and the trade decides about the salon
 * and service orders.
 */
import type { BusinessType, Tenant } from "#core/db/records/tenant";
import { isBakery } from "../stores/businessTypeRules";
import type { ModuleId, ModuleList } from "./modulePermissionRules";

type StoreModules = Pick<Tenant, "businessType" | "activeModules">;

/** Is a module always there, off where the store's own list lacks it, or does the store's trade have a say, too? */
const presence: Readonly<Record<ModuleId, "ALWAYS" | "LIST" | "TRADE">> = {
  POS: "ALWAYS",
  SALES: "ALWAYS",
  INVOICES: "ALWAYS",
  SHIFT_AUDIT: "ALWAYS",
  PRODUCTS: "ALWAYS",
  REPORTS: "ALWAYS",
  USERS: "ALWAYS",
  MANAGE_STORES: "ALWAYS",
  TERMINALS: "ALWAYS",
  SETTINGS: "ALWAYS",
  PRODUCTION: "LIST",
  WASTE: "LIST",
  CRM: "LIST",
  FIADOS: "LIST",
  INVENTORY: "LIST",
  RECEPTION: "LIST",
  SALES_ANALYTICS: "LIST",
  TRANSFERS: "LIST",
  PHYSICAL_INVENTORY: "LIST",
  SUPPLIERS: "LIST",
  PURCHASE_ORDERS: "LIST",
  AUDIT_HUB: "LIST",
  ACCOUNTING: "LIST",
  SALES_GOALS: "LIST",
  COMBOS: "LIST",
  SALON: "TRADE",
  SERVICE_ORDERS: "TRADE",
};

export const tenantGatedModules = (Object.keys(presence) as ModuleId[]).filter(
  (module) => presence[module] === "LIST",
);

/**
 * Unknown ids and `undefined` give false, and so do the `ALWAYS` and `TRADE` modules.
 */
export const isTenantGated = (module: string | undefined): module is ModuleId =>
  (tenantGatedModules as readonly (string | undefined)[]).includes(module);

/** Suppliers and orders come with the inventory; their own ids in the list count for nothing. */
export const isModuleActive = (activeModules: ModuleList, module: string): boolean =>
  Boolean(
    activeModules?.includes(
      module === "SUPPLIERS" || module === "PURCHASE_ORDERS" ? "INVENTORY" : module,
    ),
  );

const salonBusinessTypes: readonly BusinessType[] = ["RESTAURANTE", "CAFETERIA"];
const serviceOrderBusinessTypes: readonly BusinessType[] = ["TECNOLOGIA"];

/**
 * A list with entries overrules the trade both ways: a bodega that lists `SALON` has it, a
 * restaurant with just `["POS"]` does not.
 */
export const hasSalonModule = (type: BusinessType | undefined, list: ModuleList): boolean =>
  list?.length ? list.includes("SALON") : isOneOf(salonBusinessTypes, type);

export const hasServiceOrdersModule = (
  type: BusinessType | undefined,
  list: ModuleList,
): boolean =>
  list?.length ? list.includes("SERVICE_ORDERS") : isOneOf(serviceOrderBusinessTypes, type);

const isOneOf = (types: readonly BusinessType[], type: BusinessType | undefined): boolean =>
  type !== undefined && types.includes(type);

/** Is the module switched on in this store? */
export function isModuleEnabledForTenant(
  module: string | undefined,
  store: StoreModules | null | undefined,
): boolean {
  if (module === "SALON") return hasSalonModule(store?.businessType, store?.activeModules);
  if (module === "SERVICE_ORDERS") {
    return hasServiceOrdersModule(store?.businessType, store?.activeModules);
  }
  // Stands before the list check, so a bodega that lists `PRODUCTION` still lacks it. A store
  // without a trade passes, as the tests expect.
  if (module === "PRODUCTION" && !isBakery(store?.businessType)) return false;
  // With `["WASTE"]`, `WASTE` is on and `COMBOS` is off; with an empty list both fall through to
  // true.
  if (module && isTenantGated(module) && store?.activeModules?.length) {
    return isModuleActive(store.activeModules, module);
  }
  return true;
}
