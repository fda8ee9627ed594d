import { useLiveQuery } from "dexie-react-hooks";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import type { KitchenConfig } from "./kitchenCategories";

const nothingYet: KitchenConfig = { stations: [], modifierGroups: [] };

/** The store's kitchens and the questions that go with its dishes, as they change on any device. */
export function useKitchenConfig(): KitchenConfig {
  const { storeId } = useSession();
  const load = () => serviceRegistry.kitchenConfig.getConfig({ tenantId: storeId, storeId });
  return useLiveQuery(load, [storeId]) ?? nothingYet;
}
