import { beforeAll, expect, test, vi } from "vitest";
import { demoBakeryId, demoBranchId } from "#admin/demo/demoStoreIds";
import { limaDate } from "#core/calendar";
import { sumSoles } from "#core/db/money/soles";
import { periodRange } from "#documents/excelExport/exportPeriodRules";
import { buildPeriodWorkbook } from "#documents/excelExport/exportWorkbook";
import { firstDayOf } from "#goals/goalMonthRules";
import { goalsExport, loadGoalRows } from "#goals/goalsExport";
import { dailySalesEvolution, salesTotal } from "#goals/monthSalesRules";
import { SalesGoalService } from "#goals/salesGoalService";
import { computeSalesKpis } from "#pos/sales/list/salesKpiRules";
import { openTestDatabase } from "../../../../testing/testDatabase";
import { buildDemoBusiness, buildDemoPast } from "../demoBusiness";
import type { PastRecords } from "./storePast";

const today = "2026-03-10";
const now = new Date(`${today}T12:00:00-05:00`);
let pasts: ReadonlyMap<string, PastRecords>;

beforeAll(async () => {
  vi.stubEnv("TZ", "America/Lima"); // workbooks go by the device's clock
  const business = await buildDemoBusiness("pan de ayer", today);
  const codes = new Map([demoBakeryId, demoBranchId].map((id) => [id, "7KD"]));
  pasts = await buildDemoPast(business, { id: "1", name: "1" }, codes, now.toISOString());
  return () => vi.unstubAllEnvs();
});

test.each([demoBakeryId, demoBranchId])(
  "%s has a goal for each month, and the months come to what the sales list says",
  async (storeId) => {
    const { sales, salesGoals } = pasts.get(storeId) as PastRecords;
    const db = openTestDatabase();
    await db.sales.bulkAdd([...sales]);
    await db.salesGoals.bulkAdd([...salesGoals]);
    const goals = new SalesGoalService(db);
    const store = { currentStoreId: storeId, storeId };

    const outcomes = [];
    for (const { year, month, targetAmount } of salesGoals) {
      const key = firstDayOf({ year, month }).slice(0, 7);
      const listed = computeSalesKpis(
        sales.filter(({ createdAt }) => limaDate(createdAt).startsWith(key)),
      );
      const ofMonth = await goals.getStoreSalesForMonth(storeId, { year, month });
      const days = dailySalesEvolution(ofMonth, { year, month });
      const period = { kind: "MONTH", year, month: month - 1 } as const;
      const rows = await loadGoalRows(goals, store, periodRange(period), now);
      const { sheets } = await buildPeriodWorkbook(goalsExport, rows, {
        ...{ business: "", storeLabel: "", charts: new Map(), now, period },
      });
      expect(listed.totalAmount).toBeGreaterThan(0);
      expect([
        salesTotal(ofMonth),
        sumSoles(days.map(({ amount }) => amount)),
        sheets[0]?.rows.at(-1)?.acumulado,
      ]).toEqual([listed.totalAmount, listed.totalAmount, listed.totalAmount]);
      expect(ofMonth).toHaveLength(listed.totalCount);
      outcomes.push(listed.totalAmount >= targetAmount);
    }
    expect(outcomes).toHaveLength(14);
    expect(outcomes.filter(Boolean).length).toBeGreaterThan(4);
    expect(outcomes.slice(0, -1).filter((isReached) => !isReached).length).toBeGreaterThan(4);
    expect(salesGoals.at(-1)).toMatchObject({ year: 2026, month: 3 });
  },
);
