import { expect, test } from "vitest";
import type { Terminal } from "#access/terminals/cajaRules";
import type { StockAdjustment } from "#core/db/records/stock";
import { testShift, testStoreId, testTenant } from "../../../../testing/records";
import {
  type AuditFilters,
  type AuditLists,
  type AuditPeriod,
  filterAuditLists,
  isWithinDateFilter,
} from "./auditFilterRules";
import { auditMetrics } from "./auditMetricRules";

const now = "2026-07-08T15:00:00.000Z";
const ago = (ms: number) => new Date(Date.parse(now) - ms).toISOString();
const hour = 3_600_000;
const day = 24 * hour;

test.each<[AuditPeriod, string | undefined, boolean]>([
  ["ALL", undefined, true],
  ["TODAY", undefined, false],
  ["TODAY", ago(hour), true],
  ["TODAY", ago(day), false],
  ["WEEK", "no time", false],
  ["WEEK", ago(7 * day), true],
  ["WEEK", ago(7 * day + 1000), false],
  ["WEEK", ago(-hour), true],
  ["WEEK", ago(-2 * hour), false],
  ["MONTH", ago(30 * day), true],
])("%s holds what happened at %s: %s", (period, time, isWithin) => {
  expect(isWithinDateFilter(time, period, now)).toBe(isWithin);
});

const terminal = (fields: Partial<Terminal>): Terminal => ({
  id: "till-1",
  tenantId: testStoreId,
  deviceName: "Caja 1",
  status: "APPROVED",
  registeredAt: ago(90 * day),
  ...fields,
});

const stores = [testTenant(), testTenant({ id: "south", parentTenantId: testStoreId })];
const records: AuditLists = {
  inventorySessions: [],
  transfers: [],
  purchases: [],
  adjustments: [],
  shifts: [
    testShift({ id: "open", openedAt: ago(hour), terminalId: "till-1" }),
    testShift({ id: "closed", openedAt: ago(2 * day), status: "CLOSED", terminalId: "till-2" }),
    testShift({
      id: "south's",
      openedAt: ago(hour),
      tenantId: "south",
      cashierName: "José Páucar",
    }),
    testShift({ id: "stranger's", openedAt: ago(hour), tenantId: "stranger" }),
  ],
  terminals: [
    terminal({}),
    terminal({ id: "till-2", tenantId: "stranger", storeId: "south", status: "PENDING" }),
    terminal({ id: "till-3", tenantId: "stranger" }),
  ],
};

test.each<[string, Partial<AuditFilters>, string[], string[]]>([
  ["the whole business", {}, ["open", "closed", "south's"], ["till-1", "till-2"]],
  ["one store", { storeId: "south" }, ["south's"], ["till-2"]],
  ["one till", { terminalId: "till-2" }, ["closed"], ["till-1", "till-2"]],
  ["today", { period: "TODAY" }, ["open", "south's"], ["till-1", "till-2"]],
  ["a name without its accents", { search: " jose " }, ["south's"], []],
  ["a state", { search: "closed" }, ["closed"], []],
  ["a state as the list calls it", { search: "abierto" }, ["open", "south's"], []],
])("lists %s", (_case, filters, shifts, terminals) => {
  const all = { storeId: "ALL", period: "ALL", search: "", ...filters } as const;
  const lists = filterAuditLists(records, stores, all, now);
  expect(lists.shifts.map(({ id }) => id)).toEqual(shifts);
  expect(lists.terminals.map(({ id }) => id)).toEqual(terminals);
});

test("what a count found too much is no loss", () => {
  const adjustment = (fields: Partial<StockAdjustment>): StockAdjustment => ({
    id: "broken",
    tenantId: testStoreId,
    itemType: "PRODUCT",
    itemId: "product-1",
    itemName: "Empanada de carne",
    quantity: 2,
    unit: "UND",
    reason: "ROTURA",
    costImpact: 4.2,
    authorizedBy: "Elena Rojas",
    createdAt: now,
    ...fields,
  });
  const adjustments = [adjustment({}), adjustment({ id: "found", isSurplus: true })];
  const all = { storeId: "ALL", period: "ALL", search: "" } as const;
  const metrics = auditMetrics(filterAuditLists({ ...records, adjustments }, stores, all, now));
  expect(metrics).toMatchObject({
    totalAdjustmentsCount: 1,
    totalMermasCost: 4.2,
    totalShiftsCount: 3,
    closedShiftsCount: 1,
    approvedTerminalsCount: 1,
  });
});
