import type { Dexie } from "dexie";

/**
 * Dexie follows only async functions to their end: what others hand on leaves the transaction after its second step, and is
 * stored although the rest fails. So all come as async ones.
 */
export function keepTransactionsWhole(db: Dexie): void {
  const transaction = db.transaction as (...inputs: unknown[]) => unknown;
  const whole = (...inputs: unknown[]) => {
    const run = inputs.pop() as (transaction: unknown) => unknown;
    return transaction.call(db, ...inputs, async (started: unknown) => run(started));
  };
  db.transaction = whole as Dexie["transaction"];
}
