import { beforeEach, expect, test } from "vitest";
import { startModelBackend } from "../../../testing/backend/startModelBackend";
import { deviceHeaders } from "../../../testing/backend/testBackend";
import { ModelAllowance } from "./modelAllowance";

const { model, backend } = await startModelBackend();
beforeEach(() => backend.database.query("delete from private.model_calls"));

/** What a server that has just started answers to ten questions of one minute. */
async function askTenTimes(business: string, callsADay = 5000) {
  const allowance = new ModelAllowance(backend.database, { ...model.address, callsADay });
  const answers = [];
  for (let index = 0; index < 10; index++) answers.push(await allowance.take(business, "REVIEW"));
  return answers.filter((refusal) => refusal === null).length;
}

test("a business asks 300 times a day, however often the server starts again", async () => {
  let asked = 0;
  for (let start = 0; start < 31; start++) asked += await askTenTimes("one");
  expect(asked).toBe(300);
  expect(await askTenTimes("another")).toBe(10);
  await backend.database.query("update private.model_calls set day = day - 1");
  expect(await askTenTimes("one")).toBe(10);
});

test("all businesses together ask as often as the operator wants to pay for", async () => {
  expect(await askTenTimes("one", 15)).toBe(10);
  expect(await askTenTimes("another", 15)).toBe(5);
  expect(await askTenTimes("a third", 15)).toBe(0);
});

test("whoever has asked enough today hears the same as where there is no service", async () => {
  const [store = ""] = await backend.addBusiness();
  const till = await backend.addDevice(store);
  const ask = async (path: string) => {
    const headers = { ...deviceHeaders(till), "x-tenant-id": store };
    const body = JSON.stringify({ message: "¿Y ayer?", systemInstruction: "", history: [] });
    const answer = await fetch(`${backend.url}/api/ai/${path}`, { method: "POST", headers, body });
    return { status: answer.status, ...(await answer.json()) };
  };
  model.answerNext("Hola");
  expect(await ask("chat")).toMatchObject({ reply: "Hola" });
  await backend.database.query("update private.model_calls set calls = 300");
  const asked = model.requests.length;
  for (const path of ["reorder-review", "invoice-scan"]) {
    expect(await ask(path)).toMatchObject({ status: 503, code: "AI_NOT_CONFIGURED" });
  }
  expect(await ask("chat")).toEqual({ status: 503, error: expect.any(String) });
  expect(model.requests).toHaveLength(asked);
});
