/*
 * Runs the report service against a test database holding a main store, its branch and an
 * unrelated store. Each test opens its own business, then checks which sales, products and losses
 * come back and for whom. Sales are placed around midnight in Lima so that a month cut in UTC
 * would give other results.
 */
import { expect, test } from "vitest";
import { allTimes, monthSpan } from "#core/calendar";
import {
  testProduct,
  testSale,
  testSaleItem,
  testStoreId,
  testTenant,
  testTransfer,
  testTransferItem,
} from "../../testing/records";
import { openTestDatabase } from "../../testing/testDatabase";
import { computeWasteMetrics } from "./metrics/wasteMetricRules";
import { emptyReportData, ReportService } from "./reportService";

async function openBusiness() {
  const db = openTestDatabase();
  // The branch belongs to the main store through parentTenantId, while the stranger has another
  // parent and so lies outside the group.
  await db.tenants.bulkAdd([
    testTenant(),
    testTenant({ id: "branch", parentTenantId: testStoreId }),
    testTenant({ id: "stranger", parentTenantId: "somebody" }),
  ]);
  await db.products.bulkAdd([
    testProduct({ id: "bread", tenantId: "branch" }),
    testProduct({ id: "secret", tenantId: "stranger" }),
  ]);
  const sale = (id: string, createdAt: string) => testSale({ id, createdAt, tenantId: "branch" });
  // In Lima the first is one second before February and "last evening" is 23:30 on 28 February,
  // though UTC already says March. "only its day" has a date without a time and must count for
  // that day.
  await db.sales.bulkAdd([
    sale("late in January", "2026-02-01T04:59:59.000Z"),
    sale("only its day", "2026-02-01"),
    sale("last evening", "2026-03-01T04:30:00.000Z"),
    sale("March", "2026-03-01T05:00:00.000Z"),
    testSale({ id: "own" }),
  ]);
  return { db, reports: new ReportService(db) };
}

test("another store's month is read by itself, from midnight to midnight in Lima", async () => {
  const { reports } = await openBusiness();
  const read = await reports.getBranchReportData("branch", testStoreId, monthSpan("2026-02"));
  expect(read.sales.map(({ id }) => id).sort()).toEqual(["last evening", "only its day"]);
  expect(read.products.map(({ id }) => id)).toEqual(["bread"]);
  const all = await reports.getBranchReportData("branch", testStoreId, allTimes);
  // The four sales of the branch; "own" belongs to the main store and must not be among them.
  expect(all.sales).toHaveLength(4);
  // It works from the branch to the main store as well, not just downwards.
  const main = await reports.getBranchReportData(testStoreId, "branch", allTimes);
  expect(main.sales.map(({ id }) => id)).toEqual(["own"]);
});

test("what a transfer lost on its way is a loss of the store that sent it", async () => {
  const { db, reports } = await openBusiness();
  // The first item lost 10 − 8 = 2 units, at 2.1 each 4.2. The second arrived with more than was
  // sent, which must neither count as a loss nor reduce the other one.
  const items = [
    testTransferItem({ quantitySent: 10, quantityReceived: 8, costPrice: 2.1 }),
    testTransferItem({ productId: "more", quantitySent: 1, quantityReceived: 2 }),
  ];
  const receivedAt = "2026-02-03T15:00:00.000Z";
  // The second transfer gets no receivedAt, and goods still under way must not count as lost.
  await db.storeTransfers.bulkAdd([
    testTransfer({ id: "short", originStoreId: "branch", items, receivedAt }),
    testTransfer({ id: "under way", originStoreId: "branch", items }),
  ]);
  const { adjustments } = await reports.getBranchReportData("branch", testStoreId, allTimes);
  // The loss is dated by the arrival of the transfer.
  expect(adjustments).toMatchObject([{ quantity: 2, costImpact: 4.2, createdAt: receivedAt }]);
  const { wasteByReason } = computeWasteMetrics(adjustments);
  expect(wasteByReason.find(({ total }) => total > 0)?.label).toBe("Pérdida en Traslado");
  // The main store sent nothing, so it bears none of this loss.
  expect(await reports.getLossesOnTheWay(testStoreId)).toEqual([]);
});

test("nothing is read of somebody else's store", async () => {
  const { reports } = await openBusiness();
  // The very same constant must come back, not merely an equal object.
  expect(await reports.getBranchReportData("stranger", testStoreId, allTimes)).toBe(
    emptyReportData,
  );
});

test("an old sale whose lines lie apart comes with them", async () => {
  const { db, reports } = await openBusiness();
  // Emptying the items and adding a line to saleItems imitates a sale whose lines are stored
  // apart.
  await db.sales.update("March", { items: [] });
  await db.saleItems.add(testSaleItem({ saleId: "March" }));
  const { sales } = await reports.getBranchReportData("branch", testStoreId, monthSpan("2026-03"));
  expect(sales[0]?.items).toHaveLength(1);
});
