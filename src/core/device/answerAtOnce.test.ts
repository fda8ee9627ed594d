import { createClient } from "@supabase/supabase-js";
import { expect, test } from "vitest";
import { answerAtOnce } from "./answerAtOnce";

test("a read without connection fails at once", async () => {
  let requests = 0;
  const fetch = async () => {
    requests += 1;
    throw new TypeError("Failed to fetch");
  };
  const client = answerAtOnce(createClient("http://localhost", "anon", { global: { fetch } }));
  const { error } = await client.from("tenants").select("id");
  expect(error?.message).toContain("Failed to fetch");
  expect(requests).toBe(1);
});
