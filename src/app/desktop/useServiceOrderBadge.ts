import { hasModulePermission } from "#admin/modules/modulePermissionRules";
import { hasServiceOrdersModule } from "#admin/modules/storeModuleRules";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import { serviceBadgeCount, serviceFilterStatuses } from "#serviceOrders/lists/serviceListRules";
import { serviceRegistry } from "../serviceRegistry";

/** How many devices are ready or late, as far as this person may know. */
export function useServiceOrderBadge(): number {
  const { user, store, storeId } = useSession();
  const now = useMinuteClock().toISOString();
  const isShown =
    hasServiceOrdersModule(store?.businessType, store?.activeModules) &&
    hasModulePermission(user, "SERVICE_ORDERS");
  const orders = useLiveQuery(async () => {
    if (!isShown) return [];
    const scope = { tenantId: storeId, storeId };
    return serviceRegistry.serviceOrders
      .listOrders(scope, serviceFilterStatuses.ALL)
      .catch((cause: unknown) => {
        console.error("[servicio]", cause);
        return [];
      });
  }, [isShown, storeId]);
  return serviceBadgeCount(orders ?? [], now);
}
