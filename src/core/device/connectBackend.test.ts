import { expect, test } from "vitest";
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
