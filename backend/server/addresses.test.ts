import { Hono } from "hono";
import { expect, test } from "vitest";
import { originOf } from "./addresses";
import type { ServerEnv } from "./serverEnv";
import { readProxies } from "./settings";

test.each<[from: string, setting: string, peer: string, sender: string]>([
  ["a proxy on this computer", "", "127.0.0.1", "190.1.1.1"],
  ["the same, by its other address", "", "::ffff:127.0.0.1", "190.1.1.1"],
  ["somebody in the shop's network", "", "192.168.1.20", "192.168.1.20"],
  ["a proxy that is named", "10.0.0.5, 172.18.0.0/16", "::ffff:172.18.0.3", "190.1.1.1"],
  ["its neighbour", "10.0.0.5", "10.0.0.6", "10.0.0.6"],
])("X-Forwarded-For from %s", async (_case, setting, remoteAddress, sender) => {
  const app = new Hono<ServerEnv>();
  app.get("/", (context) => context.text(originOf(context, readProxies(setting)).sender));
  const headers = { "x-forwarded-for": "8.8.8.8, 190.1.1.1" };
  const answer = await app.request("/", { headers }, { incoming: { socket: { remoteAddress } } });
  expect(await answer.text()).toBe(sender);
});

test.each(["proxy.local", "10.0.0.0/99"])("%s is no proxy's address", (setting) => {
  expect(() => readProxies(setting)).toThrow(setting);
});
