/*
 * Runs the print queue with a fake transport and a fake clock, so retries that would take seconds
 * finish at once. Both write to one list, sends as printer ids and waits as milliseconds, which
 * lets a test check the order of tries, pauses and jobs.
 */
import { expect, test } from "vitest";
import { createPrintQueue } from "./printQueue";

/** A printer that fails as often as a job's id says, and a clock that only notes the waiting. */
function openQueue() {
  const happened: (string | number)[] = [];
  const failures = new Map<string, number>();
  const queue = createPrintQueue(
    {
      async send({ printerId }) {
        const failed = failures.get(printerId) ?? 0;
        failures.set(printerId, failed + 1);
        happened.push(printerId);
        // The number in the id is how many sends fail first: "caja 2" throws at counts 0 and 1 and
        // gets through at 2.
        if (failed < Number(printerId.split(" ")[1])) throw new Error(`Sin papel (${failed + 1})`);
      },
    },
    { sleep: async (ms) => void happened.push(ms) },
  );
  const print = (printerId: string) => queue.enqueue({ printerId, bytes: new Uint8Array() });
  return { queue, happened, print };
}

test("a printer that answers late prints on the third try, and the next job waits for it", async () => {
  const { queue, happened, print } = openQueue();
  const results = [print("caja 2"), print("cocina 0")];
  // Jobs count from the moment they are queued, before the first send.
  expect(queue.pending()).toBe(2);

  expect(await results[0]).toEqual({ status: "printed", attempts: 3 });
  expect(queue.pending()).toBe(1);
  expect(await results[1]).toEqual({ status: "printed", attempts: 1 });
  expect(queue.pending()).toBe(0);
  expect(happened).toEqual(["caja 2", 1000, "caja 2", 3000, "caja 2", "cocina 0"]);
});

test("a fault that no printer reported is told in words of ours", async () => {
  const send = () => Promise.reject(new TypeError("Failed to fetch"));
  // Without delays the first failure is final. A TypeError isn't named "Error", so its message is
  // replaced.
  const queue = createPrintQueue({ send }, { retryDelaysMs: [] });
  const result = await queue.enqueue({ printerId: "caja", bytes: new Uint8Array() });
  expect(result).toMatchObject({ status: "failed", error: "la impresora no responde" });
});

test("a printer that never answers is given up after 12 seconds and blocks nobody", async () => {
  const { happened, print } = openQueue();
  const results = [print("caja 9"), print("cocina 0")];
  expect(await results[0]).toEqual({ status: "failed", attempts: 4, error: "Sin papel (4)" });
  expect(await results[1]).toEqual({ status: "printed", attempts: 1 });
  // An id such as "caja 9" becomes NaN and drops out, which leaves the waits.
  expect(happened.filter(Number)).toEqual([1000, 3000, 8000]);
});
