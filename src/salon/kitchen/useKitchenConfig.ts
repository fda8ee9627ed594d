import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { KitchenConfig } from "./kitchenCategories";

interface LoadedConfig extends KitchenConfig {
  readonly isLoaded: boolean;
}

const nothingYet: LoadedConfig = { stations: [], modifierGroups: [], isLoaded: false };

/** The store's kitchens and the questions that go with its dishes, as they change on any device. */
export function useKitchenConfig(): LoadedConfig {
  const { storeId } = useSession();
  const load = async () => ({
    ...(await serviceRegistry.kitchenConfig.getConfig({ tenantId: storeId, storeId })),
    isLoaded: true,
  });
  return useLiveQuery(load, [storeId]) ?? nothingYet;
}
