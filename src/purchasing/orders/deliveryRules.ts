import { limaDate } from "#core/calendar";
import { percentOf } from "#core/db/money/numbers";
import type { PurchaseOrder } from "#core/db/records/purchase";

export interface DeliveryRate {
  readonly onTime: number;
  /** Received orders that had an expected day. */
  readonly total: number;
  /** Whole percent; absent while there is nothing to go by. */
  readonly percent?: number;
}

type Delivery = Pick<PurchaseOrder, "status" | "expectedDate" | "receivedAt">;

/** How many orders came on the day they were expected, or before. */
export function onTimeDeliveryRate(orders: readonly Delivery[]): DeliveryRate {
  const isOnTime = orders.flatMap(({ status, expectedDate, receivedAt }) =>
    status === "RECEIVED" && expectedDate && receivedAt
      ? [limaDate(receivedAt) <= expectedDate.slice(0, 10)]
      : [],
  );
  const total = isOnTime.length;
  const onTime = isOnTime.filter(Boolean).length;
  return total > 0 ? { onTime, total, percent: percentOf(onTime, total, 0) } : { onTime, total };
}
