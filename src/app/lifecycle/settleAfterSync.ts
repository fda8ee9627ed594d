import { type LocalDatabase, localDb } from "#core/db/localDatabase";
import { takeBackLateCorrections } from "#pos/sales/corrections/lateCorrections";
import { countReceivedOrders } from "#purchasing/orders/receivedOrders";
import { takeBackEndings } from "#stock/endings";

/**
 * First what was in vain because another device was first is taken back, each in one transaction with its note. Then what
 * a record only repeats from others is worked out anew, and written where it says otherwise: all devices write the same.
 */
const steps: readonly ((db: LocalDatabase) => Promise<number>)[] = [
  takeBackLateCorrections,
  takeBackEndings,
  countReceivedOrders,
];

/**
 * Puts in order here what several devices did at once. Not in the sync's own transactions: what those write is never
 * sent. Answers whether there was anything.
 */
export async function settleAfterSync(db: LocalDatabase = localDb): Promise<boolean> {
  let settled = 0;
  for (const step of steps) {
    settled += await step(db).catch((error: unknown) => {
      console.error("[sync]", error); // its note is still there for the next time
      return 0;
    });
  }
  return settled > 0;
}
