/*
 * Joins the four managers of shift, stock, sales and customers into one object. Each is a hook, so
 * all are called on every render, also without a store; their record lists are then empty.
 */
import type { Terminal } from "#access/terminals/cajaRules";
import type { TenantId } from "#core/db/records/ids";
import type { User } from "#core/db/records/user";
import { useCustomersManager } from "./useCustomersManager";
import { useInventoryManager } from "./useInventoryManager";
import { useSalesManager } from "./useSalesManager";
import { useShiftManager } from "./useShiftManager";

/** The store's everyday records, held for every screen and kept as they are stored. */
export const useAppData = (user: User, storeId: TenantId | null, terminal: Terminal) => ({
  shift: useShiftManager(user, storeId, terminal),
  inventory: useInventoryManager(storeId),
  sales: useSalesManager(storeId),
  customers: useCustomersManager(storeId),
});

/**
 * Follows from the hook, so a changed manager changes it too.
 */
export type AppData = ReturnType<typeof useAppData>;
