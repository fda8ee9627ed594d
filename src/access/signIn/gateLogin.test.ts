import { beforeEach, expect, test, vi } from "vitest";
import { memoryStorage } from "../../../testing/memoryStorage";
import { testStoreId, testTenant, testUser } from "../../../testing/records";
import { openTestDatabase } from "../../../testing/testDatabase";
import type { checkAccessCredentials } from "../deviceAccess/accessRequests";
import type { AdminSignIn } from "../remoteAdmin/adminSignIn";
import { GateLogin, type GateOutcome } from "./gateLogin";
import type { PasswordLogin } from "./signInService";

beforeEach(() => {
  vi.stubGlobal("localStorage", memoryStorage());
  vi.stubGlobal("sessionStorage", memoryStorage());
});

type CheckAnswer = Awaited<ReturnType<typeof checkAccessCredentials>>;

const stranger: PasswordLogin = { ok: false, error: "No.", isOtherBusiness: true };
const badCredentials: AdminSignIn = { kind: "BAD_CREDENTIALS", error: "No." };
const nobody: CheckAnswer = { ok: false, error: "No.", badCredentials: true };

interface Situation {
  readonly login?: PasswordLogin;
  readonly admin?: AdminSignIn;
  readonly check?: CheckAnswer;
  readonly takesStaff?: boolean;
  readonly offersSignup?: boolean;
}

async function openGate(situation: Situation) {
  const { login = stranger, admin = badCredentials, check = nobody, takesStaff = true } = situation;
  const db = openTestDatabase();
  await db.tenants.add(testTenant());
  const handlers = {
    enterAsAdmin: vi.fn(async () => admin),
    exitRemoteAdmin: vi.fn(),
    selectBusiness: vi.fn(async () => {}),
    onUser: vi.fn(async () => {}),
    onInvites: vi.fn(),
    onNoBusiness: situation.offersSignup ? vi.fn(async () => true) : null,
  };
  const signIn = {
    loginWithPassword: async () => login,
    loginFailureText: vi.fn(async () => "Correo o contraseña incorrectos."),
    clearLoginLockout: vi.fn(async () => {}),
  };
  const services = {
    signIn,
    checkCredentials: async () => check,
    takesStaff: () => takesStaff,
    db,
  };
  return { gate: new GateLogin(handlers, services), handlers, signIn };
}

const cashier = testUser();
const refused = (error: string): GateOutcome => ({ kind: "ERROR", error });
const ofBusiness = (businessId: string): CheckAnswer => ({
  ok: true,
  value: { businessId, tenantId: `${businessId}-branch` },
});
const notHereYet = refused(
  "Tu cuenta todavía no llega a este equipo. Déjalo con internet un momento y vuelve a pulsar Iniciar Sesión.",
);

test.each<[string, Situation, GateOutcome]>([
  ["somebody of the business", { login: { ok: true, value: cashier } }, { kind: "ENTERED" }],
  ["a wrong password", { login: { ok: false, error: "Otra vez." } }, refused("Otra vez.")],
  [
    "a manager of another business",
    { admin: { kind: "CODE_REQUIRED" } },
    { kind: "CODE_REQUIRED" },
  ],
  ["somebody nobody knows", {}, refused("Correo o contraseña incorrectos.")],
  [
    "the same without connection",
    { admin: { kind: "UNANSWERED", error: "Sin conexión." } },
    refused("No. Sin conexión."),
  ],
  ["a new cashier whose record is on its way", { check: ofBusiness(testStoreId) }, notHereYet],
  [
    "a cashier of another business",
    { check: ofBusiness("elsewhere") },
    { kind: "REQUEST_ACCESS", businessId: "elsewhere" },
  ],
  [
    "the same in a browser",
    { check: ofBusiness("elsewhere"), takesStaff: false },
    refused("Correo o contraseña incorrectos."),
  ],
])("on a device of the business: %s", async (_case, situation, outcome) => {
  const { gate } = await openGate(situation);
  expect(await gate.onApprovedDevice("rosa@sanmartin.pe", "x", testStoreId)).toEqual(outcome);
});

test("a cashier ends what a manager left open on the device", async () => {
  const { gate, handlers } = await openGate({ login: { ok: true, value: cashier } });
  await gate.onApprovedDevice("rosa@sanmartin.pe", "x", testStoreId);
  expect(handlers.exitRemoteAdmin).toHaveBeenCalled();
  expect(handlers.onUser).toHaveBeenCalledWith(cashier);
});

test("only credentials that nobody recognises count towards the lock", async () => {
  const unknown = await openGate({});
  await unknown.gate.onApprovedDevice("rosa@sanmartin.pe", "x", testStoreId);
  expect(unknown.signIn.loginFailureText).toHaveBeenCalled();

  const offline = await openGate({ admin: { kind: "UNANSWERED", error: "Sin conexión." } });
  await offline.gate.onApprovedDevice("rosa@sanmartin.pe", "x", testStoreId);
  expect(offline.signIn.loginFailureText).not.toHaveBeenCalled();
});

test("on a device that belongs to nobody, only where staff can work somebody asks for access", async () => {
  const native = await openGate({});
  expect(await native.gate.onOtherDevice("rosa@sanmartin.pe", "x")).toEqual({
    kind: "REQUEST_ACCESS",
  });
  expect(await native.gate.onPendingDevice("rosa@sanmartin.pe", "x")).toEqual(
    refused("Correo o contraseña incorrectos."),
  );
});

test("in a browser only a known cashier is sent to the application", async () => {
  const cashier = await openGate({ takesStaff: false, check: ofBusiness("elsewhere") });
  expect(await cashier.gate.onOtherDevice("rosa@sanmartin.pe", "x")).toMatchObject({
    kind: "ERROR",
    error: expect.stringContaining("desde la app de Zelto"),
  });
  const owner = await openGate({ takesStaff: false });
  expect(await owner.gate.onOtherDevice("ana@sanmartin.pe", "x")).toEqual(
    refused("Correo o contraseña incorrectos."),
  );
});

test("an account without a business creates one where that is offered, else it is signed out", async () => {
  const admin: AdminSignIn = { kind: "NO_BUSINESS", error: "Sin negocio." };
  const offered = await openGate({ admin, offersSignup: true });
  expect(await offered.gate.onOtherDevice("ana@x.pe", "x")).toEqual({ kind: "ENTERED" });
  expect(offered.handlers.onNoBusiness).toHaveBeenCalled();
  expect(offered.handlers.exitRemoteAdmin).not.toHaveBeenCalled();

  const till = await openGate({ admin });
  expect(await till.gate.onApprovedDevice("ana@x.pe", "x", testStoreId)).toEqual(
    refused("Sin negocio."),
  );
  expect(till.handlers.exitRemoteAdmin).toHaveBeenCalled();
});
