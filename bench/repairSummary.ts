/*
 * Times the summary of a workshop's income for the current month and for its whole past. It stores
 * closed orders with two lines each, but keeps their sales in memory, as the summary takes only
 * the sale dates from them. Each measurement runs the full chain: dates of the sales, span of the
 * period, ids sold within it, records loaded for them and the final sums.
 */
import { isWithin } from "#core/calendar";
import type { Sale } from "#core/db/records/sale";
import {
  type ServiceSummaryPeriod,
  servicePeriodSpan,
  serviceSaleDates,
  summarizeServiceOrders,
} from "#serviceOrders/lists/serviceSummaryRules";
import { normalizeServiceSettings } from "#serviceOrders/orders/serviceSettingsRules";
import { loadSummaryRecords } from "#serviceOrders/summary/summaryRecords";
import { testSale } from "../testing/records";
import { serviceScope, testServiceLine, testServiceOrder } from "../testing/serviceRecords";
import { openTestDatabase } from "../testing/testDatabase";
import type { Bench } from "./page";
import { timeAndBlockOf } from "./timing";

export const benches: readonly Bench[] = [300, 30_000].map((closed) => ({
  name: `What a workshop with ${closed.toLocaleString("en")} closed orders brought in this month, and in all its time`,
  run: () => summarize(closed),
}));

/** Two repairs a day, each with its work and its part. */
async function summarize(closed: number): Promise<string> {
  const db = openTestDatabase();
  const dayMs = 86_400_000;
  const now = new Date().toISOString();
  // Half a day for each index: 0 is now, 1 is twelve hours ago and 300 is 150 days ago. An order
  // received at index + 4 therefore came in two days before it closed.
  const at = (index: number) => new Date(Date.now() - (index / 2) * dayMs).toISOString();
  const past = Array.from({ length: closed }, (_, index) => {
    const closedAt = at(index);
    const id = `past-${index}`;
    return testServiceOrder({
      ...{ id, status: "ENTREGADO", receivedAt: at(index + 4), closedAt, deliveredAt: closedAt },
      warrantyUntil: new Date(Date.parse(closedAt) + 90 * dayMs).toISOString().slice(0, 10),
    });
  });
  const sales: Sale[] = past.map(({ id, closedAt = now }) =>
    testSale({ id: `sale-${id}`, serviceOrderId: id, createdAt: closedAt }),
  );
  await db.serviceOrders.bulkAdd(past);
  await db.serviceOrderLines.bulkAdd(
    past.flatMap(({ id: orderId }) => [
      testServiceLine({ id: `${orderId}-work`, orderId, saleId: `sale-${orderId}` }),
      testServiceLine({ id: `${orderId}-part`, orderId, saleId: `sale-${orderId}`, kind: "PART" }),
    ]),
  );

  // Answers a function instead of running at once, so that the same work can be run untimed or
  // handed to the timer.
  const summaryOf = (period: ServiceSummaryPeriod) => async () => {
    const saleDates = serviceSaleDates(sales);
    const span = servicePeriodSpan(period, now);
    // An empty array disappears in flatMap, so only the ids sold within the span remain.
    const ids = [...saleDates].flatMap(([id, soldAt]) => (isWithin(soldAt, span) ? id : []));
    const records = await loadSummaryRecords(db, serviceScope, span, ids);
    const settings = normalizeServiceSettings(undefined);
    summarizeServiceOrders({ ...records, saleDates, period, now, settings });
  };
  // A first run outside the timer, so that the month's figure doesn't carry the cost of running
  // this code for the first time.
  await summaryOf("MONTH")();
  const month = await timeAndBlockOf(summaryOf("MONTH"));
  const all = await timeAndBlockOf(summaryOf("ALL"));
  await db.delete();
  return `${month}; ${all}`;
}
