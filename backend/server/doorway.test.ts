/*
 * Puts 300 requests of one name in line ahead of two of another and expects the names to take
 * turns, so that the first four let in are two of each.
 */
import { expect, test } from "vitest";
import { Doorway } from "./doorway";

test("hundreds of requests from one place keep nobody else's waiting", async () => {
  const doorway = new Doorway();
  const order: string[] = [];
  const ask = (name: string) => doorway.enter(name).then(() => order.push(name));
  const flood = Array.from({ length: 300 }, () => ask("flood"));
  await Promise.all([...flood.slice(0, 9), ask("bakery"), ask("bakery")]);
  expect(order.slice(0, 4)).toEqual(["flood", "bakery", "flood", "bakery"]);
  await Promise.all([...flood, ask("bakery")]);
  expect(order).toHaveLength(303);
});
