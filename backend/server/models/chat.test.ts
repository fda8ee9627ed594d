import { afterAll, beforeAll, expect, test } from "vitest";
import { startScriptedModel } from "../../../testing/backend/scriptedModel";
import {
  deviceHeaders,
  startTestBackend,
  type TestBackend,
} from "../../../testing/backend/testBackend";

let model: Awaited<ReturnType<typeof startScriptedModel>>;
let backend: TestBackend;

beforeAll(async () => {
  model = await startScriptedModel();
  backend = await startTestBackend({ model: model.address });
}, 30_000);

afterAll(async () => {
  await backend.stop();
  await model.stop();
});

const question = {
  message: "¿Y ayer?",
  systemInstruction: "Eres Pemi.",
  history: [
    { role: "user", content: "Hola" },
    { role: "ai", content: "Hola, Rosa" },
  ],
};

/** Two tills of one business, each in its own store. */
async function openBusiness(at = backend) {
  const stores = await at.addBusiness({ branches: 1 });
  return Promise.all(stores.map(async (store) => ({ at, store, till: await at.addDevice(store) })));
}

async function ask(
  till: Awaited<ReturnType<typeof openBusiness>>[number] | undefined,
  body: object,
) {
  if (!till) throw new Error("There is no till.");
  const response = await fetch(`${till.at.url}/api/ai/chat`, {
    method: "POST",
    headers: { ...deviceHeaders(till.till), "x-tenant-id": till.store },
    body: JSON.stringify(body),
  });
  return [response.status, await response.json()];
}

test("the model hears the instruction, what was said before, and the question", async () => {
  model.answerNext(" **Ayer:** S/ 120.00 \n");
  const [till] = await openBusiness();
  expect(await ask(till, question)).toEqual([200, { reply: "**Ayer:** S/ 120.00" }]);
  expect(model.requests.at(-1)?.body.messages).toEqual([
    { role: "system", content: "Eres Pemi." },
    { role: "user", content: "Hola" },
    { role: "assistant", content: "Hola, Rosa" },
    { role: "user", content: "¿Y ayer?" },
  ]);
});

test.for<[string, string, number | undefined]>([
  ["nothing", "  ", undefined],
  ["more than anybody reads", "x".repeat(103_000), undefined],
  ["a refusal", "no", 500],
])("to %s the application answers by itself: there is no code", async ([, says, status]) => {
  model.answerNext(says, status);
  const [till] = await openBusiness();
  expect(await ask(till, question)).toEqual([
    502,
    { error: "La IA no respondió. Intenta de nuevo en un momento." },
  ]);
});

test.for<[string, object, number]>([
  ["without a question", { ...question, message: " " }, 400],
  ["with an order among what was said", { ...question, history: [{ role: "system" }] }, 400],
  ["longer than 128 kB", { ...question, message: "x".repeat(132_000) }, 413],
])("a request %s isn't passed on", async ([, body, status]) => {
  const asked = model.requests.length;
  const [till] = await openBusiness();
  expect(await ask(till, body)).toEqual([status, { error: expect.any(String) }]);
  expect(model.requests).toHaveLength(asked);
});

test("a business has a hundred questions an hour, whichever store asks", async () => {
  model.answerNext("Sí");
  const [till, branch] = await openBusiness();
  for (let asked = 0; asked < 100; asked++) await ask(asked % 2 ? till : branch, question);
  expect(await ask(branch, question)).toEqual([429, { code: "LIMIT", error: expect.any(String) }]);
  const [other] = await openBusiness();
  expect(await ask(other, question)).toEqual([200, { reply: "Sí" }]);
});

test("without a service the application answers by itself", async () => {
  const alone = await startTestBackend();
  const [till] = await openBusiness(alone);
  expect(await ask(till, question)).toEqual([503, { error: "La IA no está disponible todavía." }]);
  await alone.stop();
});
