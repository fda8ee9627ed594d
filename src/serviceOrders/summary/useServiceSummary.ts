/*
 * Joins the sales in memory with the orders in the database into one summary. The records are read
 * again only when the store, period, day or sales change, while the figures are worked out anew on
 * a render from the records at hand, so they follow the clock without another read.
 */
import { useMemo } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { useMinuteClock } from "#app/widgets/useMinuteClock";
import { isWithin, limaDate } from "#core/calendar";
import type { Sale } from "#core/db/records/sale";
import {
  type ServiceSummaryPeriod,
  servicePeriodSpan,
  serviceSaleDates,
  summarizeServiceOrders,
} from "../lists/serviceSummaryRules";
import { normalizeServiceSettings } from "../orders/serviceSettingsRules";
import { useServiceActor } from "../useServiceActor";
import { useStoredOrders } from "../useStoredOrders";

/** How the workshop stands, and what it brought in; undefined while it is worked out. */
export function useServiceSummary(sales: readonly Sale[], period: ServiceSummaryPeriod) {
  const { store } = useSession();
  const { scope } = useServiceActor();
  const now = useMinuteClock().toISOString();
  // Changes once a day, unlike now, which is why the read below depends on this one.
  const today = limaDate(now);
  // Kept between renders, since a fresh object here would start the read again after each of them.
  const saleDates = useMemo(() => serviceSaleDates(sales), [sales]);
  const { data: records, error } = useStoredOrders(() => {
    const span = servicePeriodSpan(period, today);
    // Only sales made within the period count: the id of one outside it becomes an empty list,
    // which flatMap drops.
    const saleIds = [...saleDates].flatMap(([id, soldAt]) => (isWithin(soldAt, span) ? id : []));
    return serviceRegistry.serviceOrders.getSummaryRecords(scope, span, saleIds);
  }, [scope.storeId, period, today, saleDates]);

  const settings = normalizeServiceSettings(store?.serviceSettings);
  // Stays undefined until the records have arrived.
  const summary =
    records && summarizeServiceOrders({ ...records, saleDates, period, now, settings });
  return { summary, error };
}
