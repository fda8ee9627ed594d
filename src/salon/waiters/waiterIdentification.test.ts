import { beforeAll, expect, test, vi } from "vitest";
import { hashWaiterPin } from "#access/deviceState/waiterPins";
import type { User } from "#core/db/records/user";
import { memoryStorage } from "../../../testing/memoryStorage";
import { testUser } from "../../../testing/records";

let waiters: User[];
let now = Date.parse("2026-07-01T19:00:00Z");
beforeAll(async () => {
  vi.stubGlobal("localStorage", memoryStorage());
  waiters = [testUser({ id: "ana", role: "WAITER", ...(await hashWaiterPin("1234")) })];
});

const lookForNews = vi.fn(async () => {});

const enter = async (pin: string) => {
  const { identifyWaiter } = await import("./waiterIdentification");
  const answer = await identifyWaiter(
    pin,
    async () => waiters,
    lookForNews,
    () => now,
  );
  return answer.ok ? answer.value.id : answer.error;
};

test("the fifth wrong PIN in a row locks the device for a minute", async () => {
  for (let tries = 0; tries < 4; tries++) expect(await enter("0000")).toBe("PIN incorrecto.");
  expect(await enter("12")).toBe("El PIN del mozo son 4 números."); // doesn't count
  expect(await enter("1234")).toBe("ana");

  for (let tries = 0; tries < 5; tries++) expect(await enter("0000")).toBe("PIN incorrecto.");
  vi.resetModules(); // the page is loaded again
  now += 1_500;
  expect(await enter("1234")).toBe("Demasiados intentos. Espere 59 segundos.");
  now += 58_500;
  expect(await enter("1234")).toBe("ana");
});

test("who got his PIN a moment ago steps in at the first try", async () => {
  const luis = testUser({ id: "luis", role: "WAITER", ...(await hashWaiterPin("5678")) });
  lookForNews.mockImplementationOnce(async () => void waiters.push(luis));
  expect(await enter("5678")).toBe("luis");
});
