import { expect, test, vi } from "vitest";
import { testShift } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { TerminalService } from "./terminalService";

test("each operation calls its procedure", async () => {
  const call = vi.fn(async () => ({ used: 1 }) as unknown);
  const service = new TerminalService(openTestDatabase(), {
    list: async () => [],
    listWaiting: async () => [],
    call,
  });
  const approval = { deviceName: "Caja 1", tenantId: "tenant-1", storeId: "not sent" };

  await service.approveTerminal("t", approval);
  await service.updateTerminalStatus("t", "SUSPENDED");
  await service.deleteTerminal("t");
  await service.reassignTerminalTenant("t", "tenant-2");
  await service.renameTerminal("t", "Caja 2");
  await service.setWaiterDevice("t", true);
  expect(await service.getCajaOverview("tenant-1")).toEqual({ used: 1, waiters: 0, series: [] });

  expect(call.mock.calls).toEqual([
    ["approve_device", { p_terminal_id: "t", p_device_name: "Caja 1", p_tenant_id: "tenant-1" }],
    ["set_device_status", { p_terminal_id: "t", p_status: "SUSPENDED" }],
    ["delete_device", { p_terminal_id: "t" }],
    ["reassign_device", { p_terminal_id: "t", p_tenant_id: "tenant-2" }],
    ["rename_device", { p_terminal_id: "t", p_device_name: "Caja 2" }],
    ["set_device_waiter", { p_terminal_id: "t", p_waiter: true }],
    ["caja_overview", { p_tenant_id: "tenant-1" }],
  ]);
});

test("open shifts are those of the stores asked for", async () => {
  const db = openTestDatabase();
  const service = new TerminalService(db);
  await db.cashShifts.bulkAdd([
    testShift(),
    testShift({ id: "2", status: "CLOSED" }),
    testShift({ id: "3", tenantId: "foreign" }),
  ]);
  expect(await service.getOpenShifts(["tenant-1"])).toEqual([testShift()]);
  expect(await service.getOpenShifts([])).toEqual([]);
});
