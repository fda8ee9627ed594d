export interface RetryOptions {
  /** The pause before each further try. */
  readonly delaysMs: readonly number[];
  /** How far a pause may differ, as a fraction: tills that lost the backend together don't return together. */
  readonly jitter?: number;
  readonly shouldContinue?: () => boolean;
  readonly wait?: (milliseconds: number) => Promise<void>;
  readonly random?: () => number;
}

/** Tries until there is a value; null when the last try gave none either. */
export async function retryWithJitter<Value>(
  attempt: () => Promise<Value | null>,
  { delaysMs, jitter = 0.2, shouldContinue, wait = pause, random = Math.random }: RetryOptions,
): Promise<Value | null> {
  let value = await attempt();
  for (const delay of delaysMs) {
    if (value !== null) break;
    if (shouldContinue && !shouldContinue()) return null;
    await wait(Math.max(0, Math.round(delay + delay * jitter * (2 * random() - 1))));
    value = await attempt();
  }
  return value;
}

const pause = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds));
