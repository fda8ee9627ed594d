import { expect, test } from "vitest";
import type { Attempt } from "./attemptLimits";
import { PasswordQueue } from "./passwordQueue";

type Asking = Pick<Attempt, "email" | "sender" | "standing">;

const owner: Asking = { email: "ana@sanmartin.pe", sender: "200.1.1.1", standing: "stranger" };
const onHerTill: Asking = { ...owner, standing: "own" };
const busyAccount: Asking = { email: "gratis@x.pe", sender: "190.1.1.1", standing: "own" };
const guesser = (index: number): Asking => ({ ...owner, sender: `190.2.2.${index % 10}` });
const ipv6Guesser = (index: number): Asking => ({ ...owner, sender: `2800:1:2:${index}` });

test.each<[string, Asking, (index: number) => Asking]>([
  ["a new computer, while an account signs in over and over", owner, () => busyAccount],
  ["a till, while another account signs in over and over", onHerTill, () => busyAccount],
  ["a new computer, while somebody guesses from ten addresses", owner, guesser],
  ["a new computer, while somebody guesses from an IPv6 network", owner, ipv6Guesser],
])("serves %s", async (_case, asking, other) => {
  const queue = new PasswordQueue();
  let turns = 0;
  const work = async () => {
    await new Promise((resolve) => setImmediate(resolve));
    return ++turns;
  };
  let isServed = false;
  const askAgain = async (index: number) => {
    while (!isServed) await queue.run(other(index), work).catch(() => new Promise(setImmediate));
  };
  const others = Array.from({ length: 100 }, (_, index) => askAgain(index));
  while (turns < 50) await new Promise((resolve) => setImmediate(resolve));

  const before = turns;
  const turn = await queue.run(asking, work);
  isServed = true;
  await Promise.all(others);
  expect(turn - before).toBeLessThan(6);
});

test("refuses what would have to wait for long", async () => {
  const queue = new PasswordQueue();
  const work = () => new Promise((resolve) => setImmediate(resolve));
  const asked = Array.from({ length: 100 }, (_, index) =>
    queue.run({ ...owner, sender: `190.3.3.${index}` }, work),
  );
  const answers = await Promise.allSettled(asked);
  expect(answers.filter(({ status }) => status === "fulfilled")).toHaveLength(42);
});
