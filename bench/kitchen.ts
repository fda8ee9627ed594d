import { LocalDatabase } from "#core/db/localDatabase";
import type { KitchenTicket } from "#core/db/records/salon";
import { KitchenTicketService } from "#salon/kitchen/kitchenTicketService";
import { KitchenPrintService } from "#salon/printing/kitchenPrintService";
import { testTenant } from "../testing/records";
import { salonScope, testOrder, testOrderLine, testStation } from "../testing/salonRecords";
import type { Bench } from "./page";
import { timeOf } from "./timing";

/** Tickets are never deleted: these are of a few days, and of years. */
const oldTicketCounts = [300, 100_000];

export const benches: readonly Bench[] = oldTicketCounts.flatMap((count) => [
  {
    name: `Sending ten dishes to two kitchens, after ${count} tickets`,
    run: () =>
      withKitchen(count, async ({ db, kitchen }) => {
        let sent = 0;
        return timeOf(async () => {
          sent += 1;
          const orderId = `order-${sent}`;
          await db.openOrders.add(testOrder({ id: orderId }));
          await db.orderLines.bulkAdd(dishes(orderId, 10));
          await kitchen.sendToKitchen(salonScope, orderId, messageAt(new Date().toISOString()));
        });
      }),
  },
  {
    name: `Loading the kitchen's display with 40 tickets, after ${count} others`,
    run: () =>
      withKitchen(count, async ({ db, kitchen }) => {
        for (let index = 0; index < 20; index++) {
          const orderId = `tonight-${index}`;
          await db.openOrders.add(testOrder({ id: orderId }));
          await db.orderLines.bulkAdd(dishes(orderId, 6));
          await kitchen.sendToKitchen(salonScope, orderId, messageAt(new Date().toISOString()));
        }
        const since = new Date(Date.now() - 12 * 3_600_000).toISOString();
        return timeOf(() => kitchen.getBoard(salonScope, since));
      }),
  },
  {
    name: `A look for tickets to print while none waits, after ${count} tickets`,
    run: () =>
      withKitchen(count, async ({ db }) => {
        await db.tenants.add(testTenant());
        const print = () => Promise.reject(new Error("Nothing should be printed."));
        const device = { deviceId: () => "till-1", isOnline: () => true };
        const phones = { notice: () => false, take: async () => false };
        const printing = new KitchenPrintService(db, { print, printHere: print }, phones, device);
        return timeOf(() => printing.look());
      }),
  },
]);

const stations = [testStation(), testStation({ id: "bar", name: "Bar", categories: ["Bebidas"] })];

const messageAt = (now: string) => ({
  stations,
  label: "Mesa 4",
  actorId: "waiter-1",
  deviceId: "till-1",
  now,
});

const dishes = (orderId: string, count: number) =>
  Array.from({ length: count }, (_, index) =>
    testOrderLine({
      id: `${orderId}-${index}`,
      orderId,
      stationId: index % 2 === 0 ? "grill" : "bar",
    }),
  );

interface Kitchen {
  readonly db: LocalDatabase;
  readonly kitchen: KitchenTicketService;
}

async function withKitchen(
  oldTickets: number,
  measure: (kitchen: Kitchen) => Promise<string>,
): Promise<string> {
  const db = new LocalDatabase("bench-kitchen");
  await db.delete();
  await db.open();
  await db.kitchenTickets.bulkAdd(
    Array.from({ length: oldTickets }, (_, index): KitchenTicket => {
      const sentAt = new Date(Date.now() - 86_400_000 - index * 300_000).toISOString();
      return {
        ...salonScope,
        id: `old-${index}`,
        orderId: `old-${index}`,
        stationId: "grill",
        lineIds: [],
        label: "Mesa 4",
        sentBy: "waiter-1",
        deviceId: "till-1",
        sentAt,
        seq: 1,
        printFailures: 0,
        printedAt: sentAt,
        updatedAt: sentAt,
      };
    }),
  );
  await new Promise((resolve) => setTimeout(resolve, 5_000)); // the browser still tidies up what was written
  const figure = await measure({ db, kitchen: new KitchenTicketService(db) });
  await db.delete();
  return figure;
}
