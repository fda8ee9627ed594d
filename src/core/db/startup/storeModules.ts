import type { LocalDatabase } from "../localDatabase";
import { updateTenantKeepingSync } from "../storeGroup";

const coreModules = [
  "TRANSFERS",
  "PHYSICAL_INVENTORY",
  "AUDIT_HUB",
  "RECEPTION",
  "SALES_ANALYTICS",
  "SALES_GOALS",
  "ACCOUNTING",
];

/** Stores whose module list is older than these modules get them too. A store without a list has them anyway. */
export const addCoreModules = (db: LocalDatabase): Promise<void> =>
  extendModules(db, (modules) => (modules.length > 0 ? coreModules : []));

/** Credit sales were part of the customers' module once. */
export const addFiadosModule = (db: LocalDatabase): Promise<void> =>
  extendModules(db, (modules) => (modules.includes("CRM") ? ["FIADOS"] : []));

async function extendModules(
  db: LocalDatabase,
  wanted: (modules: readonly string[]) => readonly string[],
): Promise<void> {
  for (const storeId of await db.tenants.toCollection().primaryKeys()) {
    await updateTenantKeepingSync(db, storeId, (store) => {
      const modules = store?.activeModules ?? [];
      const missing = wanted(modules).filter((module) => !modules.includes(module));
      if (!store || missing.length === 0) return undefined;
      return { ...store, activeModules: [...modules, ...missing] };
    });
  }
}
