import { expect, test } from "vitest";
import { setPendingAuditFilter, takePendingAuditFilter } from "./auditShiftLink";

test("the audit takes the last till that was asked for, once", () => {
  const till = { terminalId: "till-1", terminalName: "Caja 1", storeId: "ALL" } as const;
  setPendingAuditFilter(till);
  setPendingAuditFilter({ ...till, terminalId: "till-2" });
  expect(takePendingAuditFilter()?.terminalId).toBe("till-2");
  expect(takePendingAuditFilter()).toBeNull();
});
