import { expect } from "vitest";
import { newDevice, type TestBackend, type TestDevice } from "./testBackend";

export const password = "pan con mantequilla";

/** What somebody tells of himself to register a business. */
export const newBusiness = {
  p_first_name: "Ana",
  p_last_name: "Torres",
  p_phone: "987654321",
  p_company: "",
  p_business_type: "BODEGA",
};

let count = 0;
export const newEmail = () => `persona-${process.pid}-${++count}@ejemplo.pe`;

/** A business with a till and an administrator who has signed in on it with a code. */
export async function openShop(backend: TestBackend, { branches = 0 } = {}) {
  const [store = "", branch = ""] = await backend.addBusiness({ branches });
  const till = await backend.addDevice(store);
  const email = newEmail();
  await backend.addManager(store, password, { email });
  const admin = backend.connect(till);
  await admin.auth.signInWithPassword({ email, password });
  await backend.enterCode(admin, email);
  return { store, branch, till, email, admin };
}

/** Signs an account in with its password and the code from its e-mail, which makes the device trusted. */
export async function signInByCode(backend: TestBackend, device: TestDevice, email: string) {
  const client = backend.connect(device);
  await client.auth.signInWithPassword({ email, password });
  await backend.enterCode(client, email);
  expect((await client.rpc("confirm_admin_device_trust")).error).toBeNull();
  return client;
}

export const platformOwner = "duena@zelto.test";
const ownersComputers = new WeakMap<TestBackend, TestDevice>();

/** Signs in whoever runs the platform, each time on her own computer: she gets few codes a day, whatever tests there are. */
export async function signInPlatformOwner(backend: TestBackend) {
  await backend.addAccount(platformOwner, password);
  const known = ownersComputers.get(backend);
  const computer = known ?? newDevice();
  if (!known) {
    ownersComputers.set(backend, computer);
    return signInByCode(backend, computer, platformOwner);
  }
  const client = backend.connect(computer);
  await client.auth.signInWithPassword({ email: platformOwner, password });
  return client;
}

/** What a call answers; it must not fail. */
// biome-ignore lint/suspicious/noExplicitAny: the answers are compared whole.
export async function answer(call: PromiseLike<{ data: any; error: unknown }>): Promise<any> {
  const { data, error } = await call;
  expect(error).toBeNull();
  return data;
}
