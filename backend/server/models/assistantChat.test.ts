import { expect, onTestFinished, test, vi } from "vitest";
import { startModelBackend } from "../../../testing/backend/startModelBackend";
import { deviceHeaders, startTestBackend } from "../../../testing/backend/testBackend";

const { model, backend } = await startModelBackend();

const question = {
  message: "¿Y ayer?",
  systemInstruction: "Eres Pemi.",
  history: [
    { role: "user", content: "¿Cuánto vendimos hoy?" },
    { role: "ai", content: "S/ 120.00" },
  ],
};

async function openShop() {
  const [store = ""] = await backend.addBusiness();
  return { store, till: await backend.addDevice(store) };
}

async function ask(
  { store, till }: Awaited<ReturnType<typeof openShop>>,
  body: unknown = question,
  { url } = backend,
) {
  const answer = await fetch(`${url}/api/ai/chat`, {
    method: "POST",
    headers: { ...deviceHeaders(till), "x-tenant-id": store },
    body: JSON.stringify(body),
  });
  return { status: answer.status, body: await answer.json() };
}

test("the model gets the conversation, and its words come back", async () => {
  model.answerNext("**Ayer:** S/ 98.00");
  const shop = await openShop();
  expect(await ask(shop)).toEqual({ status: 200, body: { reply: "**Ayer:** S/ 98.00" } });
  expect(model.requests.at(-1)?.body.messages).toEqual([
    { role: "system", content: "Eres Pemi." },
    { role: "user", content: "¿Cuánto vendimos hoy?" },
    { role: "assistant", content: "S/ 120.00" },
    { role: "user", content: "¿Y ayer?" },
  ]);
});

test.for<[string, () => void]>([
  ["fails", () => model.answerNext("clave vencida", 500)],
  ["says nothing", () => model.answerNext("  ")],
  ["sends a page", () => model.answerWithPage("<html>Bad gateway</html>")],
  ["writes a book", () => model.answerNext("x".repeat(110_000))],
])("where the service %s, the application answers by itself", async ([, answerSo]) => {
  answerSo();
  const answer = await ask(await openShop());
  expect(answer).toEqual({ status: 502, body: { error: "Pemi no respondió." } });
});

test("without a service, and for what is no question, there is no code either", async () => {
  const shop = await openShop();
  const asked = model.requests.length;
  expect(await ask(shop, { ...question, message: 7 })).toEqual({
    status: 400,
    body: { error: expect.any(String) },
  });
  expect(await ask(shop, { ...question, systemInstruction: "x".repeat(140_000) })).toEqual({
    status: 413,
    body: { error: expect.any(String) },
  });
  expect(model.requests).toHaveLength(asked);

  const unconnected = await startTestBackend();
  const [store = ""] = await unconnected.addBusiness();
  const till = await unconnected.addDevice(store);
  expect(await ask({ store, till }, question, unconnected)).toEqual({
    status: 503,
    body: { error: expect.any(String) },
  });
  await unconnected.stop();
});

test("a question that is too long ends its connection: the rest of it would come before the next request", async () => {
  const answer = await fetch(`${backend.url}/api/ai/chat`, {
    method: "POST",
    body: "x".repeat(140_000),
  });
  expect([answer.status, answer.headers.get("connection")]).toEqual([413, "close"]);
});

test("a business asks ten times a minute and a hundred times an hour, from all its stores together", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  model.answerNext("Hola");
  const [store = "", branch = ""] = await backend.addBusiness({ branches: 1 });
  const till = await backend.addDevice(store);
  const ofBranch = { store: branch, till: await backend.addDevice(branch) };
  for (let minute = 0; minute < 10; minute++) {
    const answers = await Promise.all(Array.from({ length: 10 }, () => ask({ store, till })));
    expect(answers.every(({ status }) => status === 200)).toBe(true);
    // The application answers this one by itself.
    expect(await ask(ofBranch)).toEqual({ status: 503, body: { error: expect.any(String) } });
    vi.setSystemTime(Date.now() + 61_000);
  }
  expect(await ask(ofBranch)).toEqual({
    status: 429,
    body: { code: "LIMIT", error: expect.stringContaining("muchas preguntas") },
  });
  expect((await ask(await openShop())).status).toBe(200);
});
