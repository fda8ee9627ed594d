import { expect, test } from "vitest";
import type { GuardedAction, Tenant } from "#core/db/records/tenant";
import type { User, UserRole } from "#core/db/records/user";
import { SaleCorrectionService } from "#pos/corrections/saleCorrectionService";
import { testSale, testShift, testStoreId, testTenant, testUser } from "../../../testing/records";
import { openTestTill } from "../../../testing/testTill";
import type { Authorization } from "./approvalRules";
import { currentVoidCode, newVoidCodeSecret } from "./voidCode";

const boss = testUser({ id: "boss", name: "Elena Rojas", role: "ADMIN" });
const open = testShift({ id: "open" });
const lastClose = testShift({ status: "CLOSED", closedAt: open.openedAt, actualCash: 100 });

type Till = ReturnType<typeof openTestTill>;
type Attempt = (till: Till, actor: User, authorization?: Authorization) => Promise<unknown>;

const corrections = ({ db, sales, deviceSeries }: Till) =>
  new SaleCorrectionService(db, sales, deviceSeries);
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
    attempt: (till, currentUser, authorization) =>
      corrections(till).cancelSale({
        saleId: "sale-1",
        reason: "Error",
        currentShift: null,
        currentUser,
        authorization,
      }),
  },
  CHANGE_PAYMENT: {
    payload: { saleId: "sale-1", newMethod: "YAPE" },
    attempt: (till, currentUser, authorization) =>
      corrections(till).changePaymentMethod({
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
    attempt: ({ shifts }, actor, authorization) =>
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
    payload: { initialCash: 80 },
    attempt: ({ shifts }, actor, authorization) =>
      shifts.openShift({
        ...cashier(actor),
        initialCash: 80,
        openingJustification: { reason: "RETIRO_DUENO", notes: "Pan", authorization },
      }),
  },
};

/** A till on which the administrator has read out a code and allowed a request. */
async function openShop(action: GuardedAction, actor: User, policy: Tenant["cashierPermissions"]) {
  const till = openTestTill();
  const voidCodeSecret = newVoidCodeSecret();
  await till.db.tenants.add(
    testTenant({ voidCodeSecret, ...(policy && { cashierPermissions: policy }) }),
  );
  await till.db.users.bulkAdd([actor, boss]);
  await till.db.cashShifts.bulkAdd([lastClose, open]);
  await till.db.sales.add(testSale());
  await till.db.approvalRequests.add({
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
    requestedAt: new Date().toISOString(),
    decidedById: boss.id,
    decidedByName: boss.name,
    decidedAt: new Date().toISOString(),
  });
  return { till, code: await currentVoidCode(voidCodeSecret) };
}

/** How somebody gets the action done: without anybody, or with the code and the request. */
async function wayTo(action: GuardedAction, role: UserRole, policy: Tenant["cashierPermissions"]) {
  const actor = testUser({ role });
  const succeeds = (till: Till, authorization?: Authorization) =>
    actions[action].attempt(till, actor, authorization).then(
      () => true,
      () => false,
    );
  const { till, code } = await openShop(action, actor, policy);
  if (await succeeds(till)) return "directly";
  const byCode = await succeeds(till, { kind: "CODE", code });
  const other = await openShop(action, actor, policy);
  const byRequest = await succeeds(other.till, { kind: "APPROVED", requestId: "request-1" });
  return byCode && byRequest ? "with a yes" : "never";
}

const roles: UserRole[] = ["ADMIN", "SUPERVISOR", "CASHIER"];

test.each<[GuardedAction, string]>([
  ["CANCEL_SALE", "with a yes"],
  ["CHANGE_PAYMENT", "directly"],
  ["CASH_WITHDRAWAL", "with a yes"],
  ["OPENING_MISMATCH", "with a yes"],
])("%s: who does it directly, and who by code or by request", async (action, byDefault) => {
  const ways = await Promise.all(
    roles.map(async (role) => [
      role,
      await wayTo(action, role, undefined),
      await wayTo(action, role, { [action]: "FREE" }),
      await wayTo(action, role, { [action]: "APPROVAL" }),
    ]),
  );
  // In a store that set nothing, that leaves it free, and that wants a yes.
  expect(ways).toEqual([
    ["ADMIN", "directly", "directly", "directly"],
    ["SUPERVISOR", byDefault, "directly", "with a yes"],
    ["CASHIER", byDefault, "directly", "with a yes"],
  ]);
});
