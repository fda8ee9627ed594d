import { expect, test } from "vitest";
import { countPendingChanges } from "#core/sync/pushPlan";
import { syncStore } from "#core/sync/syncCycle";
import { deviceOf } from "#core/sync/syncDevice";
import { runningBackend } from "../../../testing/backend/runningBackends";
import { testProduct } from "../../../testing/records";
import { openTestComputer } from "../../../testing/testComputer";
import { leaveBusiness } from "../remoteAdmin/remoteAdminMarker";
import { RemoteAdminService } from "../remoteAdmin/remoteAdminService";
import { ApprovalsService } from "./approvalsService";

const backend = await runningBackend();
const password = "una buena clave";

test("an office computer lets its manager in while deletions wait there, and he answers on it", async () => {
  const [shop = ""] = await backend.addBusiness();
  const email = `elena@${shop}.pe`;
  await backend.addManager(shop, password, { email, name: "Elena Rojas" });
  const ids = Array.from({ length: 30 }, (_, index) => `${shop}-${index}`);
  for (const id of ids) {
    await backend.addRecord(shop, "products", { ...testProduct({ id, tenantId: shop }) });
  }
  const { db, client } = openTestComputer(backend.url);
  const remote = new RemoteAdminService(db, client);
  await remote.signInWithPassword(email, password);
  await remote.verifyCodeAndEnter(email, backend.lastCode(email));

  await db.products.bulkDelete(ids);
  leaveBusiness(client);
  const entered = await remote.signInWithPassword(email, password);
  if (entered.kind !== "ENTERED") throw new Error(JSON.stringify(entered));
  const approvals = new ApprovalsService(db, deviceOf(db).deviceId);
  const [request, ...others] = await approvals.getOpenRequestsFromDevice(shop);
  expect(others).toEqual([]);
  expect(request).toMatchObject({ summary: "Eliminar 30 productos", status: "PENDING" });

  const requestId = request?.id ?? "";
  await approvals.decideRequest({ requestId, approve: true, admin: entered.user });
  await syncStore(shop, db);
  await syncStore(shop, db);
  expect(await countPendingChanges([shop], db)).toBe(0);
  const rows = await backend.database.query(
    "select id from sync_records where tenant_id = $1 and entity = 'products' and deleted_at is null",
    [shop],
  );
  expect(rows).toEqual([]);
  expect(await approvals.getRequest(requestId)).toMatchObject({ status: "APPLIED" });
});
