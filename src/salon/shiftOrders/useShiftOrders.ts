/*
 * Reads the orders of a shift with their lines and sorts the sales that charged them into sets of
 * ids. The hook fixes the start of the window and runs loadShiftOrders as a live query. The loader
 * goes from orders to lines to sales, as each read needs the ids found by the one before.
 */
import { useMemo } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { errorMessage } from "#app/widgets/errorMessage";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { IsoTime, SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { OpenOrder, OrderLine } from "#core/db/records/salon";
import type { Scope } from "#core/db/scopeRules";
import { lineSaleIds } from "#pos/sales/chargedLineRules";
import {
  isOrderInShiftWindow,
  isSaleOfShift,
  shiftOrdersLookbackStart,
  shiftWindowStart,
} from "./shiftOrderRules";

interface ShiftOrders {
  readonly orders: readonly OpenOrder[];
  readonly lines: readonly OrderLine[];
  /** Sales that paid for some of it, but count for nothing in this shift. */
  readonly otherSaleIds: ReadonlySet<SaleId>;
  /**
   * A subset of otherSaleIds, since a cancelled sale isn't a completed one.
   */
  readonly voidedSaleIds: ReadonlySet<SaleId>;
}

const failedText = "No se pudieron cargar los pedidos del turno";

/** Every order of the shift, as it is stored; without a shift those of today. Undefined while they are read. */
export function useShiftOrders(shiftOpenedAt: IsoTime | undefined) {
  const { storeId } = useSession();
  // Kept between renders because the query below depends on it.
  const start = useMemo(
    () => shiftWindowStart(shiftOpenedAt, new Date().toISOString()),
    [shiftOpenedAt],
  );
  return useLiveQuery(async () => {
    // A failure is returned as a result with data null, which leaves undefined to mean that
    // reading is still going on.
    try {
      return { data: await loadShiftOrders({ tenantId: storeId, storeId }, start), error: null };
    } catch (cause) {
      errorMessage(cause); // notes what went wrong
      return { data: null, error: failedText };
    }
  }, [storeId, start]);
}

async function loadShiftOrders(scope: Scope, start: IsoTime): Promise<ShiftOrders> {
  const { openOrders, sales } = serviceRegistry;
  // The second read is for live orders opened before the lookback, which the first would miss.
  const found = await Promise.all([
    openOrders.getOrdersOpenedSince(scope, shiftOrdersLookbackStart(start)),
    openOrders.getLiveOrders(scope),
  ]);
  // An order can come from both reads; the map keeps one per id.
  const byId = new Map(found.flat().map((order) => [order.id, order]));
  // The lookback reaches a day too far back, so orders that ended before the start are dropped
  // here.
  const orders = [...byId.values()].filter((order) => isOrderInShiftWindow(order, start));
  const orderIds = orders.map(({ id }) => id);
  const lines = await openOrders.getLinesOfOrders(scope, orderIds);
  // One sale can charge many lines, so its id is asked for once.
  const charged = await sales.findSales([...new Set(lines.flatMap(lineSaleIds))]);
  const idsOf = (chosen: readonly Sale[]) => new Set(chosen.map(({ id }) => id));
  return {
    orders,
    lines,
    otherSaleIds: idsOf(charged.filter((sale) => !isSaleOfShift(sale, start))),
    voidedSaleIds: idsOf(charged.filter(({ status }) => status === "CANCELLED")),
  };
}
