import { expect, test } from "vitest";
import { allTimes, monthSpan } from "#core/calendar";
import {
  testProduct,
  testSale,
  testSaleItem,
  testStoreId,
  testTenant,
} from "../../testing/records";
import { openTestDatabase } from "../../testing/testDatabase";
import { emptyReportData, ReportService } from "./reportService";

async function openBusiness() {
  const db = openTestDatabase();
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
  expect(all.sales).toHaveLength(4);
  const main = await reports.getBranchReportData(testStoreId, "branch", allTimes);
  expect(main.sales.map(({ id }) => id)).toEqual(["own"]);
});

test("nothing is read of somebody else's store", async () => {
  const { reports } = await openBusiness();
  expect(await reports.getBranchReportData("stranger", testStoreId, allTimes)).toBe(
    emptyReportData,
  );
});

test("an old sale whose lines lie apart comes with them", async () => {
  const { db, reports } = await openBusiness();
  await db.sales.update("March", { items: [] });
  await db.saleItems.add(testSaleItem({ saleId: "March" }));
  const { sales } = await reports.getBranchReportData("branch", testStoreId, monthSpan("2026-03"));
  expect(sales[0]?.items).toHaveLength(1);
});
