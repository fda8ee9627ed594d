/*
 * Puts a different fake `navigator.storage` in place for each case and checks which of the three
 * answers comes out, including when the browser has no such manager or its methods throw.
 */
import { afterEach, expect, test, vi } from "vitest";

afterEach(() => vi.unstubAllGlobals());

const yes = async () => true;
const no = async () => false;
const broken = async () => {
  throw new TypeError("blocked");
};

test.each<[string, object | undefined, string]>([
  ["no storage manager", undefined, "unsupported"],
  ["a manager that can't be asked", { persisted: no }, "unsupported"],
  ["already protected", { persisted: yes, persist: no }, "granted"],
  ["protected on request", { persisted: no, persist: yes }, "granted"],
  ["refused", { persisted: no, persist: no }, "denied"],
  ["failing", { persisted: broken, persist: yes }, "denied"],
])("asks for protected storage: %s", async (_case, storage, outcome) => {
  vi.stubGlobal("navigator", { storage });
  // The module keeps its first answer, so each case needs a freshly imported copy.
  vi.resetModules();
  const { requestPersistentStorage } = await import("./persistentStorage");
  expect(await requestPersistentStorage()).toBe(outcome);
});
