/*
 * Plays the workshop's past day by day and returns it as records ready to store. Repairs that are
 * over and repairs still in the shop first become numbered orders, then each working day opens a
 * shift, sells, works on the repairs and closes. StorePast gathers sales, shifts and payments,
 * while the told repairs carry their own orders, lines and events. Both change during the loop, so
 * results are read only after the last day.
 */
import type { DemoRepairShop } from "#admin/demo/repairShop/demoRepairShop";
import { repairsInShop } from "#admin/demo/repairShop/repairsInShop";
import { type Repair, type RepairRecords, tellRepair } from "#admin/demo/repairShop/tellRepair";
import { isAdminUser } from "#admin/staff/roleRules";
import { inTimeOrder, limaDate } from "#core/calendar";
import type { Customer } from "#core/db/records/customer";
import type { IsoTime } from "#core/db/records/ids";
import { buildCustomerLedger } from "#customers/ledger/ledgerRules";
import {
  nextServiceOrderNumber,
  serviceNumberPrefix,
} from "#serviceOrders/orders/serviceOrderRules";
import { emptyClosedDrawer } from "../past/cashMovements";
import { issueDocument } from "../past/sales";
import { SeededRandom } from "../past/seededRandom";
import { closeShift, openShift } from "../past/shifts";
import { type PastStore, type PastTill, StorePast } from "../past/storePast";
import { type PastRepair, pastRepairs, workshopDays } from "./pastRepairs";
import { sellAccessory, type ToldRepair, workOn } from "./repairDay";

/** The workshop's till and what it writes on its documents. */
interface WorkshopTill extends PastTill {
  readonly series: PastStore["series"];
}

/** Three months of repairs with their sales, shifts and parts, and the devices that are there now. */
export async function buildRepairPast(shop: DemoRepairShop, till: WorkshopTill, now: IsoTime) {
  const { products, customers, users } = shop;
  const [tenant] = shop.tenants;
  const administrator = users.find(isAdminUser);
  // The reversal decides who is who later: the first technician also works the till, and the
  // special repairs assign their work by position in this list.
  const technicians = users.filter((user) => !isAdminUser(user)).reverse();
  const [cashier] = technicians;
  if (!tenant || !administrator || !cashier) throw new Error("Nobody works in the demo workshop.");

  const today = limaDate(now);
  const people = { customers, products, technicians };
  // Finished repairs are placed by date alone, while those in the shop depend on the exact moment.
  const repairs = [...pastRepairs(people, today), ...repairsInShop(people, now)];
  const told = tellAll(repairs, till.id);
  const past = new StorePast({
    ...{ tenant, products, customers, administrator, till, series: till.series },
    ...{ cashiers: [cashier], baker: administrator, isSmall: true },
    ...{ packs: [], rawMaterials: [], recipes: [] },
    supplies: { suppliers: [], rawMaterials: [] },
  });
  // Opening and closing are minutes after midnight, 540 and 1140. Sales and payments elsewhere
  // have to be timed inside this span.
  const turn = { cashier, opens: 9 * 60, closes: 19 * 60 };
  for (const day of workshopDays(today)) {
    // Every event gets a generator with its own seed, such as tenant, day and "opening", so extra
    // draws for one event don't shift the outcome of another.
    const randomFor = (event: string) => new SeededRandom([tenant.id, day, event].join());
    const shift = openShift(past, day, turn, randomFor("opening"));
    const working = { past, shift, day, today, ...turn, randomFor };
    sellAccessory(working);
    // The whole list is offered on every day; workOn compares dates and acts only on what belongs
    // to this one.
    for (const repair of told) workOn(working, repair);
    // The argument is evaluated first, so the shift closes with the day's sales and movements in
    // it and only then is the drawer emptied.
    emptyClosedDrawer(working, closeShift(working));
  }

  const { sales, saleItems, cashShifts, cashMovements, customerPayments } = past.records();
  return {
    sales: await Promise.all(sales.map((sale) => issueDocument(sale, tenant))),
    ...{ saleItems, cashShifts, cashMovements, customerPayments },
    customers: customers.map((customer): Customer => {
      // The balance is derived from the sales and payments just made and replaces the one the
      // customer came with, so the two can't disagree.
      const { balance } = buildCustomerLedger(customer, sales, customerPayments);
      return { ...customer, currentBalance: balance };
    }),
    serviceOrders: told.map(({ order }) => order),
    serviceOrderLines: told.flatMap(({ lines }) => lines),
    serviceOrderEvents: told.flatMap(({ events }) => events),
  };
}

/** Numbered as they came in. */
function tellAll(repairs: readonly (Repair | PastRepair)[], tillId: string): ToldRepair[] {
  // Keyed by the repair object itself, because a warranty repair refers to its origin by
  // reference. A copy of that origin wouldn't be found.
  const told = new Map<Repair, ToldRepair>();
  const numbers: string[] = [];
  // Sorting by intake gives ascending numbers and also puts an origin ahead of the repair that
  // came back. The copy leaves the caller's list as it was.
  const inOrder = [...repairs].sort((a, b) => inTimeOrder(a.receivedAt, b.receivedAt));
  for (const repair of inOrder) {
    // Only the last number is passed on, and none for the first repair.
    const number = nextServiceOrderNumber(numbers.slice(-1), serviceNumberPrefix(1, tillId));
    numbers.push(number);
    const origin = repair.origin && told.get(repair.origin)?.order;
    const records: RepairRecords = tellRepair(tillId, number, repair, origin);
    told.set(repair, { ...records, repair });
  }
  return [...told.values()];
}
