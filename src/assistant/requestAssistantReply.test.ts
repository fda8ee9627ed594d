import { afterEach, expect, test, vi } from "vitest";
import { memoryStorage } from "../../testing/memoryStorage";
import { parseJsonReply, requestAssistantReply } from "./requestAssistantReply";

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

function answerWith(answer: () => Promise<Response>) {
  const request = vi.fn(answer);
  vi.stubGlobal("navigator", { onLine: true });
  vi.stubGlobal("localStorage", memoryStorage());
  vi.stubGlobal("fetch", request);
  return request;
}

test("asks on behalf of the store, and reads the answer whatever its status", async () => {
  const request = answerWith(async () => Response.json({ reply: "Hola" }, { status: 503 }));
  expect(await requestAssistantReply("store", "¿Qué vendo?", "Ayuda", [])).toEqual({
    ok: false,
    body: { reply: "Hola" },
  });
  const [address, options] = request.mock.calls[0] as unknown as [string, RequestInit];
  expect(address).toBe("/api/ai/chat");
  expect(options.body).toBe('{"message":"¿Qué vendo?","systemInstruction":"Ayuda","history":[]}');
  expect(options.headers).toMatchObject({ "x-tenant-id": "store" });

  answerWith(async () => new Response("<html>"));
  expect(await requestAssistantReply("store", "", "", [])).toEqual({ ok: true, body: null });
});

test("a server that never answers has failed after 40 seconds", async () => {
  vi.spyOn(AbortSignal, "timeout").mockImplementation((time) => {
    const wait = new AbortController();
    setTimeout(() => wait.abort(new Error(`${time} ms`)), 5);
    return wait.signal;
  });
  answerWith(() => new Promise(() => {}));
  await expect(requestAssistantReply("store", "", "", [])).rejects.toThrow("40000 ms");
});

test.each<[unknown, unknown]>([
  [{ reply: "```json\n[1]\n```" }, [1]],
  [{ reply: "Aquí va: [1]" }, null],
  [{ reply: 5 }, null],
  [null, null],
])("reads %o as JSON", (body, expected) => {
  expect(parseJsonReply(body)).toEqual(expected);
});
