import { expect, test } from "vitest";
import type { GuardedAction, Tenant } from "#core/db/records/tenant";
import type { User, UserRole } from "#core/db/records/user";
import { SaleCorrectionService } from "#pos/sales/corrections/saleCorrectionService";
import { testSale, testShift, testStoreId, testTenant, testUser } from "../../../testing/records";
import { openTestTill } from "../../../testing/testTill";
import type { Authorization } from "./approvalRules";
import { currentVoidCode, newVoidCodeSecret } from "./voidCode";

const boss = testUser({ id: "boss", name: "Elena Rojas", role: "ADMIN" });
const open = testShift({ id: "open" });
const lastClose = testShift({ status: "CLOSED", closedAt: open.openedAt, actualCash: 100 });

const { db, sales, shifts, deviceSeries } = openTestTill();
const corrections = new SaleCorrectionService(db, sales, deviceSeries);

type Attempt = (actor: User, authorization?: Authorization) => Promise<unknown>;

const cashier = ({ id, name, role }: User) => ({
  tenantId: testStoreId,
  cashierId: id,
  cashierName: name,
  cashierRole: role,
});

/** Each action as its screen does it, and what the request for it names. */
const actions: Record<GuardedAction, { attempt: Attempt; payload: object }> = {
  CANCEL_SALE: {
    payload: { saleId: "sale-1" },
    attempt: (currentUser, authorization) =>
      corrections.cancelSale({
        saleId: "sale-1",
        reason: "Error",
        currentShift: null,
        currentUser,
        authorization,
      }),
  },
  CHANGE_PAYMENT: {
    payload: { saleId: "sale-1", newMethod: "YAPE" },
    attempt: (currentUser, authorization) =>
      corrections.changePaymentMethod({
        saleId: "sale-1",
        newMethod: "YAPE",
        reason: "Error",
        currentShift: null,
        currentUser,
        authorization,
      }),
  },
  CASH_WITHDRAWAL: {
    payload: { shiftId: "open", amount: 20 },
    attempt: (actor, authorization) =>
      shifts.executeCashMovement({
        ...cashier(actor),
        shift: open,
        type: "OUT",
        numAmount: 20,
        reason: "GASTO_MENOR",
        notes: "",
        authorization,
      }),
  },
  OPENING_MISMATCH: {
    payload: { initialCash: 80, difference: -20 },
    attempt: (actor, authorization) =>
      shifts.openShift({
        ...cashier(actor),
        initialCash: 80,
        openingJustification: { reason: "RETIRO_DUENO", notes: "Pan", authorization },
      }),
  },
};

/** The administrator has read out a code and allowed a request. Answers the code. */
async function prepareTill(
  action: GuardedAction,
  actor: User,
  policy: Tenant["cashierPermissions"],
) {
  const voidCodeSecret = newVoidCodeSecret();
  const now = new Date().toISOString();
  await Promise.all(db.tables.map((table) => table.clear()));
  await db.tenants.add(
    testTenant({ voidCodeSecret, ...(policy && { cashierPermissions: policy }) }),
  );
  await db.users.bulkAdd([actor, boss]);
  await db.cashShifts.bulkAdd([lastClose, open]);
  await db.sales.add(testSale());
  await db.approvalRequests.add({
    id: "request-1",
    tenantId: testStoreId,
    action,
    payload: { ...actions[action].payload },
    summary: "",
    reason: "",
    requestedById: actor.id,
    requestedByName: actor.name,
    status: "APPROVED",
    deviceId: "till-1",
    requestedAt: now,
    decidedById: boss.id,
    decidedByName: boss.name,
    decidedAt: now,
  });
  return currentVoidCode(voidCodeSecret);
}

/** How somebody gets the action done: without anybody, or with the code and the request. */
async function wayTo(action: GuardedAction, role: UserRole, policy: Tenant["cashierPermissions"]) {
  const actor = testUser({ role });
  const succeeds = (authorization?: Authorization) =>
    actions[action].attempt(actor, authorization).then(
      () => true,
      () => false,
    );
  const code = await prepareTill(action, actor, policy);
  if (await succeeds()) return "directly";
  const byCode = await succeeds({ kind: "CODE", code });
  await prepareTill(action, actor, policy);
  const byRequest = await succeeds({ kind: "APPROVED", requestId: "request-1" });
  if (!byCode || !byRequest) return "never";
  const request = await db.approvalRequests.get("request-1");
  return request?.status === "APPLIED" ? "with a yes" : "again and again";
}

const roles: UserRole[] = ["ADMIN", "SUPERVISOR", "CASHIER"];

test.each<[GuardedAction, string]>([
  ["CANCEL_SALE", "with a yes"],
  ["CHANGE_PAYMENT", "directly"],
  ["CASH_WITHDRAWAL", "with a yes"],
  ["OPENING_MISMATCH", "with a yes"],
])("%s: who does it directly, and who by code or by request", async (action, byDefault) => {
  const ways: string[][] = [];
  for (const role of roles) {
    const unset = await wayTo(action, role, undefined);
    const free = await wayTo(action, role, { [action]: "FREE" });
    ways.push([role, unset, free, await wayTo(action, role, { [action]: "APPROVAL" })]);
  }
  // In a store that set nothing, that leaves it free, and that wants a yes.
  expect(ways).toEqual([
    ["ADMIN", "directly", "directly", "directly"],
    ["SUPERVISOR", byDefault, "directly", "with a yes"],
    ["CASHIER", byDefault, "directly", "with a yes"],
  ]);
});
