import { addDays, limaDate } from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";
import { workAuditedEvening } from "./auditedEvening";
import { bake } from "./baking";
import { cancelSale } from "./cancellations";
import { emptyClosedDrawer, moveCash } from "./cashMovements";
import { countShelves } from "./counts";
import { sellOnCredit, withDebts } from "./debts";
import { orderGoods } from "./orders";
import { sellPack } from "./packs";
import { buyGoods } from "./purchases";
import { issueDocument, sell, sellLast } from "./sales";
import { setGoals } from "./salesGoals";
import { SeededRandom } from "./seededRandom";
import { closeShift, openShift } from "./shifts";
import { turnsOfDay } from "./shopHours";
import {
  daysOfPast,
  type PastRecords,
  type PastStore,
  StorePast,
  type WorkingShift,
} from "./storePast";
import { untilNow } from "./untilNow";
import { throwAway } from "./waste";

/**
 * What happens in every shift, in this order. Each event finds what the earlier ones and the days before left, and may
 * add to any table of the past. The close then counts all of it.
 */
const shiftEvents: readonly ((working: WorkingShift) => void)[] = [
  sellOnCredit,
  sell,
  cancelSale,
  sellPack,
  moveCash,
  throwAway,
  sellLast,
];

/** A store's records up to some minutes ago. Those of earlier days are the same all day. */
export async function buildStorePast(store: PastStore, now: IsoTime): Promise<PastRecords> {
  const past = new StorePast(store);
  const today = limaDate(now);
  const days = daysOfPast(today);
  for (const day of days) {
    past.fillShelf();
    for (const turn of turnsOfDay(day, store)) {
      // One source for each kind of event: a new kind leaves all others as they were.
      const randomFor = (event: string) =>
        new SeededRandom([store.tenant.id, day, turn.opens, event].join());
      const shift = openShift(past, day, turn, randomFor("opening"));
      const working = { past, shift, day, today, ...turn, randomFor };
      for (const happen of shiftEvents) happen(working);
      emptyClosedDrawer(working, closeShift(working));
    }
    countShelves(past, day, today);
    if (day === addDays(today, -1)) workAuditedEvening(past, day);
  }
  bake(past, days);
  const records = past.records();
  const sales = await Promise.all(records.sales.map((sale) => issueDocument(sale, store.tenant)));
  const receipts = buyGoods(store, days, sales);
  const happened = {
    ...records,
    sales,
    ...orderGoods(store, receipts, today),
    salesGoals: setGoals(store, sales, today),
  };
  return {
    ...untilNow(happened, now),
    customers: withDebts(store.customers, sales, records.customerPayments, today),
  };
}
