import { useMemo } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { inTimeOrder } from "#core/calendar";
import type { StockAdjustment } from "#core/db/records/stock";

/** The store's adjustments, and beside them what it sent to another store and never arrived there: the newest first. */
export function useAllLosses(adjustments: readonly StockAdjustment[]): readonly StockAdjustment[] {
  const { storeId } = useSession();
  const lost = useLiveQuery(() => serviceRegistry.reports.getLossesOnTheWay(storeId), [storeId]);
  return useMemo(
    () =>
      lost?.length
        ? [...adjustments, ...lost].sort((a, b) => inTimeOrder(b.createdAt, a.createdAt))
        : adjustments,
    [adjustments, lost],
  );
}
