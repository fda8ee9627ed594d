import { expect, test, vi } from "vitest";
import { listBusinessKeys } from "#core/device/businessKeys";
import { businessDeviceHeaders, selectBusinessKey } from "#core/device/deviceIdentity";
import { readBusinessDeviceState } from "#core/device/deviceState";
import { createPasswordHash } from "#core/device/passwordHash";
import { runningBackend } from "../../../testing/backend/runningBackends";
import { openTestComputer } from "../../../testing/testComputer";
import {
  cancelDeviceAccess,
  checkAccessCredentials,
  decideDeviceAccess,
  pollDeviceAccess,
  redeemDeviceAccess,
  requestDeviceAccess,
  sendAccessNotice,
} from "./accessRequests";
import { fetchDeviceStatus } from "./deviceStatus";
import { readPendingAccessRequest } from "./pendingAccessRequest";
import { selfApproveBusinessDevice } from "./selfApproval";

// All tests run on one device, in this order. It is no browser: there cashiers don't ask.
vi.mock("#app/host/nativeHost", async (original) => ({
  ...(await original<typeof import("#app/host/nativeHost")>()),
  devicePlatform: () => "DESKTOP",
}));

const backend = await runningBackend();

const password = "una buena clave";

/** A shop with a cashier, and its manager at an approved till. */
async function openShop(name: string) {
  const [shop = ""] = await backend.addBusiness();
  const cashier = { email: `caja@${name}.pe`, password };
  await backend.addStaff(shop, { email: cashier.email, ...(await createPasswordHash(password)) });
  const email = `ana@${name}.pe`;
  await backend.addManager(shop, password, { email });
  const till = backend.connect(await backend.addDevice(shop));
  await till.auth.signInWithPassword({ email, password });
  await backend.enterCode(till, email);
  return { shop, cashier, till, managerEmail: email };
}

test("a rejection brings its reason, and a cancelled request can't be answered", async () => {
  const { cashier, till } = await openShop("rechaza");
  const { client } = openTestComputer(backend.url);
  const ask = async () => {
    const asked = await requestDeviceAccess(cashier, "Caja 2", undefined, client);
    if (!asked.ok) throw new Error(asked.error);
    return asked.value;
  };

  const rejected = await ask();
  await decideDeviceAccess(rejected.requestId, false, " Hoy no. ", till);
  expect(await pollDeviceAccess(rejected, client)).toEqual({
    status: "REJECTED",
    decisionNote: "Hoy no.",
  });
  const cancelled = await ask();
  await cancelDeviceAccess(cancelled, client);
  await expect(decideDeviceAccess(cancelled.requestId, true, null, till)).rejects.toThrow();
});

test("a cashier asks on a new device, the manager lets it in, and it works as a till", async () => {
  const { shop, cashier, till } = await openShop("pide");
  const { client } = openTestComputer(backend.url);

  const wrong = { ...cashier, password: "otra clave" };
  expect(await requestDeviceAccess(wrong, "Caja 2", undefined, client)).toEqual({
    ok: false,
    error: "Correo o contraseña incorrectos.",
    badCredentials: true,
  });
  expect(await checkAccessCredentials(cashier, client)).toEqual({
    ok: true,
    value: { businessId: shop, tenantId: shop },
  });

  const asked = await requestDeviceAccess(cashier, " Caja 2 ", undefined, client);
  if (!asked.ok) throw new Error(asked.error);
  const request = asked.value;
  expect(readPendingAccessRequest()).toEqual(request);
  expect(await pollDeviceAccess(request, client)).toMatchObject({ status: "PENDING" });
  expect(await redeemDeviceAccess(request, client)).toMatchObject({ ok: false });
  expect(await pollDeviceAccess({ ...request, nonce: "0".repeat(64) }, client)).toMatchObject({
    status: "EXPIRED",
  });

  await decideDeviceAccess(request.requestId, true, "  ", till);
  expect(await redeemDeviceAccess(request, client)).toMatchObject({
    ok: true,
    value: { status: "APPROVED", tenantId: shop, deviceName: "Caja 2", deviceClass: "POS" },
  });
  expect(readPendingAccessRequest()).toBeNull();
  expect(await fetchDeviceStatus(8000, undefined, client)).toMatchObject({ status: "APPROVED" });
  await expect(decideDeviceAccess(request.requestId, false, null, till)).rejects.toThrow(
    "ya fue respondida",
  );
});

test("a device works for a second business under an identity of its own there", async () => {
  const { shop, managerEmail } = await openShop("segundo");
  const { client } = openTestComputer(backend.url);
  await client.auth.signInWithPassword({ email: managerEmail, password });
  await client.auth.signInWithOtp({ email: managerEmail, options: { shouldCreateUser: false } });
  const token = backend.lastCode(managerEmail);
  await client.auth.verifyOtp({ email: managerEmail, token, type: "email" });
  await client.rpc("confirm_admin_device_trust");

  expect(await selfApproveBusinessDevice(shop, shop, "Caja 9", client)).toMatchObject({
    ok: true,
    value: { status: "APPROVED", tenantId: shop },
  });
  expect(listBusinessKeys()).toEqual([shop]);
  expect(readBusinessDeviceState(shop)).toMatchObject({ status: "APPROVED" }); // the open screen goes on
  const own = await fetchDeviceStatus(8000, undefined, client);
  expect(own).toMatchObject({ status: "APPROVED", deviceName: "Caja 2" });
  expect(own?.tenantId).not.toBe(shop);
  const there = await fetchDeviceStatus(8000, await businessDeviceHeaders(shop), client);
  expect(there).toMatchObject({ status: "APPROVED", deviceName: "Caja 9", tenantId: shop });

  await selectBusinessKey(shop);
  const notice = await sendAccessNotice(managerEmail, "Caja 9", client);
  if (!notice.ok) throw new Error(notice.error);
  await selectBusinessKey(null); // as soon as nobody is signed in
  expect(await pollDeviceAccess(notice.value, client)).toMatchObject({ status: "PENDING" });
});

test("without connection the person is told to connect the device", async () => {
  const { client } = openTestComputer("http://127.0.0.1:1");
  const asker = { email: "rosa@sanmartin.pe", password };
  expect(await requestDeviceAccess(asker, "Caja 2", undefined, client)).toEqual({
    ok: false,
    error: "Sin conexión con la nube. Conecte el equipo a internet para pedir acceso.",
  });
});
