import type { PrintJob, PrintTransport } from "./printTransports";

export type PrintResult =
  | { readonly status: "printed"; readonly attempts: number }
  | { readonly status: "failed"; readonly attempts: number; readonly error: string };

export interface PrintQueue {
  /** Prints after everything that was queued before. Never fails: the result says how it went. */
  enqueue(job: PrintJob): Promise<PrintResult>;
  /** How many jobs aren't finished. */
  pending(): number;
}

interface QueueOptions {
  /** How long to wait before each further try. */
  readonly retryDelaysMs?: readonly number[];
  readonly sleep?: (ms: number) => Promise<void>;
}

export function createPrintQueue(
  transport: Pick<PrintTransport, "send">,
  { retryDelaysMs = [1000, 3000, 8000], sleep = wait }: QueueOptions = {},
): PrintQueue {
  let last: Promise<unknown> = Promise.resolve();
  let unfinished = 0;

  async function print(job: PrintJob): Promise<PrintResult> {
    for (let attempts = 1; ; attempts += 1) {
      try {
        await transport.send(job);
        return { status: "printed", attempts };
      } catch (cause) {
        const delay = retryDelaysMs[attempts - 1];
        if (delay === undefined) return { status: "failed", attempts, error: reasonOf(cause) };
        await sleep(delay);
      }
    }
  }

  return {
    enqueue(job) {
      unfinished += 1;
      const result = last
        .then(() => print(job))
        .finally(() => {
          unfinished -= 1;
        });
      last = result;
      return result;
    },
    pending: () => unfinished,
  };
}

const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));

/** What the host says of its printer. Faults of the way to the host ("Failed to fetch") are worded for nobody. */
const reasonOf = (cause: unknown): string =>
  (cause instanceof Error && cause.name === "Error" && cause.message) || "la impresora no responde";
