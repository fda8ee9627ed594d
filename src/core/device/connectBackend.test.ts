import { expect, test } from "vitest";
import { codeNeededText } from "./accountProof";
import { connectBackend } from "./connectBackend";

test("a read without connection fails at once", async () => {
  let requests = 0;
  const fetch = async () => {
    requests += 1;
    throw new TypeError("Failed to fetch");
  };
  const client = connectBackend("http://localhost", "anon", { fetch, auth: {} });
  const { error } = await client.from("tenants").select("id");
  expect(error?.message).toContain("Failed to fetch");
  expect(requests).toBe(1);
});

test.each<[string, problem: string | null, requests: number, message: string | undefined]>([
  ["gives the code", null, 2, undefined],
  ["closes the question", codeNeededText, 1, codeNeededText],
  ["can't be sent any", "Zelto no puede enviar correos todavía.", 1, "Zelto no puede enviar"],
])("where a code is needed, somebody who %s", async (_case, problem, count, message) => {
  let requests = 0;
  const fetch = async () => {
    requests += 1;
    if (requests === 2) return Response.json("hecho");
    return Response.json({ message: codeNeededText }, { status: 400 });
  };
  const proveAccount = async () => problem;
  const client = connectBackend("http://localhost", "anon", { fetch, auth: {}, proveAccount });
  const { data, error } = await client.rpc("approve_device");
  expect(requests).toBe(count);
  expect(data).toBe(problem === null ? "hecho" : null);
  expect(error?.message ?? "").toContain(message ?? "");
});
