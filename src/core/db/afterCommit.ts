import Dexie, { type Transaction } from "dexie";

/** Runs the action once the outermost transaction around this line has been stored; at once when there is none. */
export function afterCommit(action: () => void): void {
  let transaction: Transaction | null | undefined = Dexie.currentTransaction;
  while (transaction?.parent) transaction = transaction.parent;
  if (transaction) transaction.on("complete", () => Dexie.ignoreTransaction(action));
  else action();
}
