import type { BusinessType, Tenant } from "#core/db/records/tenant";
import { isBakery } from "../stores/businessTypeRules";
import type { ModuleId, ModuleList } from "./modulePermissionRules";

type StoreModules = Pick<Tenant, "businessType" | "activeModules">;

/** The modules that a store's own list can switch off. The rest is always there. */
export const tenantGatedModules: readonly ModuleId[] = [
  "PRODUCTION",
  "WASTE",
  "CRM",
  "FIADOS",
  "INVENTORY",
  "RECEPTION",
  "SALES_ANALYTICS",
  "TRANSFERS",
  "PHYSICAL_INVENTORY",
  "SUPPLIERS",
  "PURCHASE_ORDERS",
  "AUDIT_HUB",
  "ACCOUNTING",
  "SALES_GOALS",
  "COMBOS",
];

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
  if (module === "PRODUCTION" && !isBakery(store?.businessType)) return false;
  if (module && isTenantGated(module) && store?.activeModules?.length) {
    return isModuleActive(store.activeModules, module);
  }
  return true;
}
