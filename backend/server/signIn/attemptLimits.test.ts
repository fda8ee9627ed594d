import { expect, test, vi } from "vitest";
import { type Attempt, AttemptLimits, mailLimits, passwordLimits } from "./attemptLimits";

const email = "ana@sanmartin.pe";
const stranger = (sender: string, address = email): Attempt => ({
  email: address,
  sender,
  device: `of ${sender}`,
  standing: "stranger",
});

/** How many of so many attempts are let through. */
function letThrough(limits: AttemptLimits, count: number, attempt: (index: number) => Attempt) {
  let passed = 0;
  for (let index = 0; index < count; index++) {
    try {
      limits.count(attempt(index));
      passed++;
    } catch {
      // One too many.
    }
  }
  return passed;
}

test("strangers together have a limit, which keeps out none who has hardly tried", () => {
  vi.useFakeTimers();
  const limits = new AttemptLimits(passwordLimits);
  expect(letThrough(limits, 50, () => stranger("1.1.1.1"))).toBe(10);
  const guesser = (index: number) => stranger(`2.2.2.${index % 9}`);
  expect(letThrough(limits, 500, guesser)).toBe(90);
  expect(letThrough(limits, 50, () => stranger("3.3.3.3"))).toBe(5);
  // Whoever has one IPv6 network has them all.
  expect(letThrough(limits, 50, (index) => stranger(`2800:1:2:${index}`))).toBe(5);
  const own: Attempt = { ...stranger("1.1.1.1"), device: "her till", standing: "own" };
  expect(letThrough(limits, 50, () => own)).toBe(10);

  vi.advanceTimersByTime(60 * 60_000);
  expect(letThrough(limits, 1, () => stranger("1.1.1.1"))).toBe(1);
  vi.useRealTimers();
});

test("guessing from many addresses comes to a few tries from each", () => {
  const limits = new AttemptLimits(passwordLimits);
  const guesses = letThrough(limits, 3000, (index) => stranger(`1.1.1.${index % 200}`));
  expect(guesses).toBe(200 * 5);
});

test("one sender's attempts count across addresses", () => {
  const limits = new AttemptLimits(mailLimits);
  const anyone = (index: number) => stranger("1.1.1.1", `${index}@x.pe`);
  expect(letThrough(limits, 500, anyone)).toBe(100);
  expect(letThrough(limits, 1, () => stranger("1.1.1.2"))).toBe(1);
});

test("an attempt that was right is none", () => {
  const limits = new AttemptLimits(passwordLimits);
  for (let index = 0; index < 30; index++) limits.count(stranger("1.1.1.1"))();
  expect(letThrough(limits, 50, () => stranger("1.1.1.1"))).toBe(10);
});
