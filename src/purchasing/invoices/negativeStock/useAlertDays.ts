import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { negativeAlertDaysOf } from "#stock/negativeStockRules";

/** After how many days below zero the store wants to be told, also when another device changes it. */
export function useAlertDays(): number {
  const { storeId, store } = useSession();
  const stored = useLiveQuery(() => serviceRegistry.tenants.getTenantById(storeId), [storeId]);
  return negativeAlertDaysOf(stored ?? store);
}
