import { expect, test, vi } from "vitest";
import { testSale, testShift, testStoreId } from "../../../../testing/records";
import { openTestTill } from "../../../../testing/testTill";
import { TerminalService } from "../terminalService";
import { closeShiftsOnDeactivate, removeDevice } from "./removeDevice";

test.each<[string, "APPROVED" | "REVOKED", isThisDevice: boolean, string[]]>([
  ["another till", "APPROVED", false, ["REVOKED till-2", "settle", "remove till-2"]],
  ["one that is blocked already", "REVOKED", false, ["settle", "remove till-2"]],
  // Once blocked, it could no longer ask for its own removal.
  ["the till one sits at", "APPROVED", true, ["settle", "remove till-2"]],
])("removes %s in steps that the backend allows", async (_case, status, isThisDevice, steps) => {
  const done: string[] = [];
  const terminals = {
    updateStatus: async (id: string, to: string) => void done.push(`${to} ${id}`),
    remove: async (id: string) => void done.push(`remove ${id}`),
  };
  const settle = async () => void done.push("settle");
  await removeDevice({ id: "till-2", status }, { terminals, isThisDevice, settle });
  expect(done).toEqual(steps);
});

test("a device whose shift can't be closed stays on the list", async () => {
  const remove = vi.fn(async () => {});
  const settle = async () => {
    throw new Error("El turno ya no esta abierto.");
  };
  const terminals = { updateStatus: async () => {}, remove };
  const removal = removeDevice(
    { id: "till-2", status: "APPROVED" },
    { terminals, isThisDevice: false, settle },
  );
  await expect(removal).rejects.toThrow("ya no esta abierto");
  expect(remove).not.toHaveBeenCalled();
});

test("the shifts of that till alone close, without a difference and without a count", async () => {
  const { db, shifts } = openTestTill();
  await db.cashShifts.bulkAdd([
    testShift({ id: "left", terminalId: "till-2", initialCash: 100, initialCashUSD: 5 }),
    testShift({ id: "other", terminalId: "till-1" }),
  ]);
  await db.sales.add(testSale({ shiftId: "left", paymentMethod: "CASH", totalAmount: 9 }));
  const services = { terminals: new TerminalService(db), shifts };
  await closeShiftsOnDeactivate([testStoreId], "till-2", "Elena Rojas", services);

  expect(await db.cashShifts.get("left")).toMatchObject({
    status: "CLOSED",
    actualCash: 109,
    difference: 0,
    actualCashUSD: 5,
    differenceUSD: 0,
    denominations: null,
    notes: "Cerrado al desactivar la caja por Elena Rojas, sin contar el dinero.",
  });
  expect((await db.cashShifts.get("other"))?.status).toBe("OPEN");
});
