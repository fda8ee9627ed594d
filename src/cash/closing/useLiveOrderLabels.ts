import { serviceRegistry } from "#app/serviceRegistry";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { TenantId } from "#core/db/records/ids";
import { orderLabel } from "#salon/shiftOrders/shiftOrderRules";

/** The accounts of the store that nobody paid yet, the oldest first. None while it isn't known. */
export function useLiveOrderLabels(storeId: TenantId): readonly string[] {
  return useLiveQuery(() => readLabels(storeId).catch(() => []), [storeId]) ?? [];
}

async function readLabels(storeId: TenantId): Promise<string[]> {
  const scope = { tenantId: storeId, storeId };
  const orders = await serviceRegistry.openOrders.getLiveOrders(scope);
  if (orders.length === 0) return [];
  const { tables } = await serviceRegistry.salonFloor.getFloor(scope);
  const tableLabels = new Map(tables.map(({ id, label }) => [id, label]));
  return orders.map((order) => orderLabel(order, tableLabels));
}
