import { beforeEach, expect, test, vi } from "vitest";

const native = { answer: null as unknown };
vi.mock("#app/host/nativeIdentity", () => ({
  readNativeIdentity: async () => {
    if (native.answer instanceof Error) throw native.answer;
    return native.answer;
  },
}));

const identityKey = "vendrix_device_identity_v1";
const activeKey = "vendrix_device_business_active_v1";
const stored = {
  deviceId: "3f2a9c1e-7b4d-4e2a-9c1e-7b4d4e2a9c1e",
  secret: "s".repeat(43),
};

beforeEach(() => {
  native.answer = null;
  vi.stubGlobal("localStorage", memoryStorage());
  vi.stubGlobal("sessionStorage", memoryStorage());
});

/** The modules as a page that was just opened has them. */
async function openPage() {
  vi.resetModules();
  const identity = await import("./deviceIdentity");
  return { ...identity, ...(await import("./businessKeys")), ...(await import("./backendClient")) };
}

test.each([
  ["a letter in upper case", { ...stored, deviceId: stored.deviceId.toUpperCase() }],
  ["a secret of 42 characters", { ...stored, secret: "s".repeat(42) }],
  ["no JSON", null],
])("replaces a stored identity with %s", async (_case, broken) => {
  localStorage.setItem(identityKey, broken ? JSON.stringify(broken) : "{");
  const page = await openPage();
  const { deviceId, secret } = page.baseDeviceIdentity();

  expect(deviceId).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/);
  expect(secret).toMatch(/^[\w-]{43}$/);
  expect(JSON.parse(localStorage.getItem(identityKey) ?? "")).toEqual({ deviceId, secret });
  expect((await openPage()).baseDeviceIdentity()).toEqual({ deviceId, secret });
});

test("the host's identity counts before the stored one, which stays", async () => {
  localStorage.setItem(identityKey, JSON.stringify(stored));
  native.answer = { ...stored, deviceId: stored.deviceId.replace("3f2a", "aaaa") };
  const page = await openPage();
  await page.initDeviceIdentity();
  expect(page.activeDeviceIdentity()).toEqual(native.answer);
  expect(localStorage.getItem(identityKey)).toBe(JSON.stringify(stored));

  vi.spyOn(console, "warn").mockImplementation(() => {});
  native.answer = new Error("no plugin");
  const nextPage = await openPage();
  await nextPage.initDeviceIdentity();
  expect(nextPage.activeDeviceIdentity()).toEqual(stored);
});

test("a request sent before the identity is loaded waits for it", async () => {
  native.answer = stored;
  const sent = answerRequests();
  const page = await openPage();

  await page.deviceFetch("http://backend/rest", { headers: { "x-device-id": "chosen" } });

  expect(page.baseDeviceIdentity()).toEqual(stored);
  expect(sent[0]?.get("x-device-id")).toBe("chosen");
  expect(sent[0]?.get("x-device-secret")).toBe(stored.secret);
});

test("each business knows the device by another identity, always the same", async () => {
  localStorage.setItem(identityKey, JSON.stringify(stored));
  const page = await openPage();
  const derived = await page.deriveBusinessIdentity(stored, "business-1");
  expect(derived.deviceId).toMatch(
    /^[0-9a-f]{8}-[0-9a-f]{4}-8[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/,
  );
  expect(derived.secret).toMatch(/^[\w-]{43}$/);
  expect(await page.deriveBusinessIdentity(stored, "business-2")).not.toEqual(derived);

  page.addBusinessKey("business-1");
  expect(await page.selectBusinessKey("business-1")).toBe(true);
  expect(await page.selectBusinessKey("business-1")).toBe(false);
  expect(page.activeDeviceIdentity()).toEqual(derived);

  const reopened = await openPage();
  await reopened.initDeviceIdentity();
  expect(reopened.activeDeviceBusinessId()).toBe("business-1");
  expect(reopened.deviceHeaders()).toEqual(await page.businessDeviceHeaders("business-1"));

  expect(await reopened.selectBusinessKey("stranger")).toBe(true);
  expect(reopened.activeDeviceIdentity()).toEqual(stored);
  expect([localStorage.getItem(activeKey), sessionStorage.getItem(activeKey)]).toEqual([null, ""]);
});

test("the last choice of a business counts, not the slowest", async () => {
  const page = await openPage();
  page.addBusinessKey("business-1");
  page.addBusinessKey("business-2");
  const choices = [page.selectBusinessKey("business-1"), page.selectBusinessKey("business-2")];
  expect(await Promise.all(choices)).toEqual([false, true]);
  expect(page.activeDeviceBusinessId()).toBe("business-2");

  // This window chose no business; what others chose doesn't matter to it.
  sessionStorage.setItem(activeKey, "");
  const window = await openPage();
  await window.initDeviceIdentity();
  expect(window.activeDeviceBusinessId()).toBeNull();
});

function answerRequests(): Headers[] {
  const sent: Headers[] = [];
  vi.stubGlobal("fetch", async (_address: string, options: RequestInit) => {
    sent.push(new Headers(options.headers));
    return new Response("[]");
  });
  return sent;
}

function memoryStorage() {
  const items = new Map<string, string>();
  return {
    getItem: (key: string) => items.get(key) ?? null,
    setItem: (key: string, value: string) => items.set(key, value),
    removeItem: (key: string) => items.delete(key),
  };
}
