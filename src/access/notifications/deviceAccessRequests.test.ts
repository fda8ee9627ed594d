import { expect, test } from "vitest";
import type { ApprovalRequest } from "#core/db/records/approvalRequest";
import { testStoreId, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import { decideDeviceAccessRequest, describeDeviceAccessRequests } from "./deviceAccessRequests";

const now = Date.parse("2026-07-02T15:00:00.000Z");
const access: ApprovalRequest = {
  id: "request-1",
  tenantId: testStoreId,
  action: "DEVICE_ACCESS",
  payload: { deviceName: " Tablet de mesas " },
  summary: "Acceso",
  reason: "",
  requestedById: "waiter",
  requestedByName: "José",
  status: "PENDING",
  deviceId: "device-9",
  requestedAt: "2026-07-02T14:57:00.000Z",
};

test("a request for access says who asks, from which device and since when", async () => {
  const db = openTestDatabase();
  await db.users.add(testUser({ id: "waiter", name: "José Díaz", role: "WAITER" }));
  const requests: ApprovalRequest[] = [
    access,
    { ...access, requestedById: "?", requestedAt: "2026-07-02T13:00:00.000Z" },
    { ...access, requestedById: "?", requestedByName: "", payload: {}, summary: " " },
    { ...access, requestedAt: "ayer" },
    { ...access, action: "CANCEL_SALE", summary: "Anular B001-000001" },
  ];
  const described = await describeDeviceAccessRequests(requests, now, db);
  expect(described.map(({ summary, waiterAccess }) => [summary, waiterAccess])).toEqual([
    ["José Díaz (Mozo) pide entrar desde Tablet de mesas, hace 3 min", true],
    ["José pide entrar desde Tablet de mesas, hace 2 h", false],
    ["Alguien pide entrar desde un equipo nuevo, hace 3 min", false],
    ["José Díaz (Mozo) pide entrar desde Tablet de mesas", true],
    ["Anular B001-000001", undefined],
  ]);
});

test("who answers a request for access second learns it from the request", async () => {
  const db = openTestDatabase();
  const answer = (problem: string | null) =>
    decideDeviceAccessRequest("request-1", true, testUser(), "", db, async () => {
      if (problem) throw new Error(problem);
    });

  await db.approvalRequests.put(access);
  await expect(answer("Sin conexión con la nube. Intente de nuevo.")).rejects.toThrow("conexión");
  expect(await db.approvalRequests.get("request-1")).toEqual(access);

  const tooLate = "La solicitud ya fue respondida, cancelada o vencio.";
  await answer(tooLate);
  expect(await db.approvalRequests.get("request-1")).toMatchObject({
    status: "REJECTED",
    decisionNote: tooLate,
  });

  await db.approvalRequests.put(access);
  await answer(null);
  const approved = await db.approvalRequests.get("request-1");
  expect([approved?.status, approved?.decisionNote]).toEqual(["APPROVED", undefined]);
});
