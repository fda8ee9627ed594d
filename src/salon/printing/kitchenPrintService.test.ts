/*
 * Checks when a sent ticket goes on paper, on which printer, and what is told when none takes it.
 * The service runs on a test database with a fake printer that notes each paper in `papers`. Time
 * moves only by `lookAfter`, which sets the clock and waits for one full look. Tests then compare
 * the papers and what is stored on the ticket.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { KitchenTicket } from "#core/db/records/salon";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import { testProduct, testTenant, testUser } from "../../../testing/records";
import {
  salonScope,
  testOrder,
  testOrderLine,
  testStation,
  testTable,
} from "../../../testing/salonRecords";
import { openTestDatabase } from "../../../testing/testDatabase";
import { KitchenTicketService } from "../kitchen/kitchenTicketService";
import { KitchenPrintService } from "./kitchenPrintService";

const sentAt = "2026-07-01T19:00:00.000Z";
const second = 1000;

/**
 * Set anew before each test. The service reads clock and connection through functions, so a test
 * can change them after it was built.
 */
let db: ReturnType<typeof openTestDatabase>;
let now: number;
let isOnline: boolean;
let papers: string[];
/** Addresses of printers that are off, and what lets those that are slow go on. */
let broken: string[];
let printing: KitchenPrintService;

/**
 * Comes from "till-1", the device that the service runs as; tickets of another device are passed
 * over.
 */
const ticket = (fields: Partial<KitchenTicket> = {}): KitchenTicket => ({
  ...salonScope,
  id: "ticket-1",
  orderId: "order-1",
  stationId: "grill",
  lineIds: ["line-1"],
  label: "Mesa 4",
  sentBy: "waiter-1",
  deviceId: "till-1",
  sentAt,
  seq: 1,
  printFailures: 0,
  updatedAt: sentAt,
  ...fields,
});

const textOf = (blocks: readonly PrintBlock[]) =>
  blocks.map((block) => ("text" in block ? block.text : "")).join(" ");

/**
 * Reports a failure with 2 attempts, as the service treats a failure with 0 attempts differently
 * when it notes it.
 */
async function print(target: string, blocks: readonly PrintBlock[]) {
  if (broken.includes(target)) {
    return { status: "failed", attempts: 2, error: "Sin papel" } as const;
  }
  papers.push(`${target} ${textOf(blocks)}`);
  return { status: "printed", attempts: 1 } as const;
}

beforeEach(async () => {
  // `look` plans the next look with `setTimeout`. Faked and never advanced, that timer can't print
  // anything between two steps of a test.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  db = openTestDatabase();
  now = Date.parse(sentAt);
  isOnline = true;
  papers = [];
  broken = [];
  // These phones notice and take nothing, so only tickets that the till sent itself are printed
  // here.
  printing = new KitchenPrintService(
    db,
    { print, printHere: (blocks) => print("", blocks) },
    { notice: () => false, take: async () => false },
    { deviceId: () => "till-1", isOnline: () => isOnline },
    () => now,
  );
  await db.tenants.add(testTenant());
  await db.users.add(testUser({ id: "waiter-1", name: "Ana" }));
  await db.products.add(testProduct({ id: "product-1", name: "Bife" }));
  // The grill falls back on the bar, which has its own printer; the tests of failures rely on this
  // pair.
  await db.stations.bulkAdd([
    testStation({ printerTarget: "10.0.0.50:9100", backupStationId: "bar" }),
    testStation({ id: "bar", name: "Bar", printerTarget: "10.0.0.51:9100" }),
  ]);
  await db.openOrders.add(testOrder());
  await db.orderLines.add(testOrderLine());
});
afterEach(() => vi.useRealTimers());

const stored = () => db.kitchenTickets.get("ticket-1");
const store = (fields: Partial<KitchenTicket>) => db.kitchenTickets.put(ticket(fields));

/**
 * Seconds count from `sentAt`, not from the last call: 20 and then 25 moves the clock on by five.
 */
async function lookAfter(seconds: number) {
  now = Date.parse(sentAt) + seconds * second;
  await printing.look();
}

// At 19 seconds the ticket still waits, at 20 it is due. The look at 25 finds it printed, so there
// is one paper.
test("a display has 20 seconds to show a ticket before it is printed, once", async () => {
  await store({});
  await lookAfter(19);
  expect(papers).toEqual([]);
  expect(await printing.getDelivery(salonScope, "order-1")).toBe("WAITING");
  await lookAfter(20);
  await lookAfter(25);
  expect(await printing.getDelivery(salonScope, "order-1")).toBe("ARRIVED");
  expect(papers).toEqual([expect.stringContaining("10.0.0.50:9100 PARRILLA Mesa 4")]);
});

// Cases that print are looked at after 0 seconds, which proves "at once". Those that don't are
// looked at after 30, past the delay, so that no paper can't merely mean too early. `store` in a
// case overwrites the same ticket.
test.each<[string, () => Promise<unknown>, number]>([
  ["without connection at once", async () => (isOnline = false), 1],
  [
    "at once where kitchens have printers",
    () => db.tenants.put(testTenant({ kitchenDelivery: "KITCHEN_PRINTER" })),
    1,
  ],
  ["not what a display shows", () => store({ ackedAt: sentAt }), 0],
  ["not what another device sent", () => store({ deviceId: "phone-1" }), 0],
])("prints %s", async (_case, arrange, count) => {
  await store({});
  await arrange();
  await lookAfter(count === 0 ? 30 : 0);
  expect(papers).toHaveLength(count);
});

// Both tickets name the same voided line. The order gives no paper but is marked as printed all
// the same, so that it stops waiting; the void gives the only one.
test("nothing is printed when all was voided before, and a void tells what to stop", async () => {
  await db.orderLines.put(testOrderLine({ voidedAt: sentAt, voidReason: "Se fue" }));
  await store({});
  await db.kitchenTickets.add(ticket({ id: "void", kind: "VOID" }));
  await lookAfter(20);
  expect(papers).toEqual([expect.stringMatching(/ANULAR.*MOTIVO: Se fue/)]);
  expect(await stored()).toMatchObject({ printedAt: expect.any(String) });
});

// The move happens between the two looks, so the first paper says "Mesa 4" and the void has to
// name both tables.
test("after the guests moved, a void names the table that the kitchen's paper calls them by", async () => {
  const kitchen = new KitchenTicketService(db);
  const station = testStation();
  const sender = { stations: [station], actorId: "waiter-1", deviceId: "till-1", now: sentAt };
  const message = { ...sender, label: "Mesa 4" };
  await db.diningTables.bulkAdd([
    testTable(),
    testTable({ id: "table-2", label: "Mesa 2", number: 2 }),
  ]);
  await kitchen.sendToKitchen(salonScope, "order-1", message);
  await lookAfter(20);
  await db.openOrders.update("order-1", { tableId: "table-2" });
  const supervised = { ...message, reason: "Se fue", authorizedBy: "boss" };
  await kitchen.voidSentLine(salonScope, "line-1", supervised);
  await lookAfter(40);
  expect(papers).toEqual([
    expect.stringContaining("PARRILLA Mesa 4"),
    expect.stringMatching(/ANULAR.*Mesa 2 antes Mesa 4/),
  ]);
});

// The ticket still names "order-1" while its line belongs to "order-2": dishes have to be found by
// the ticket's line ids, not by its account.
test("dishes that went over to another account are cooked all the same", async () => {
  await db.orderLines.put(testOrderLine({ orderId: "order-2" }));
  await store({});
  await lookAfter(20);
  expect(papers).toEqual([expect.stringContaining("BIFE")]);
});

// The first failure is noted on the ticket, and the look at 25 goes to the bar's printer. The
// heading stays PARRILLA, so that the bar can tell whose paper it is.
test("after a failure the backup's printer gets it, and the other kitchen never waits", async () => {
  broken = ["10.0.0.50:9100"];
  await store({});
  await db.kitchenTickets.add(ticket({ id: "drinks", stationId: "bar" }));
  await lookAfter(20);
  expect(papers).toEqual([expect.stringContaining("10.0.0.51:9100 BAR")]);
  await lookAfter(25);
  expect(papers.at(-1)).toContain("10.0.0.51:9100 PARRILLA");
});

// The looks at 20 and 25 use up both printers. The one at 30 tries no more, hence 2 failures and
// not 3.
test("what no printer takes is told, and printed once however often it is asked for", async () => {
  broken = ["10.0.0.50:9100", "10.0.0.51:9100"];
  await store({});
  await lookAfter(20);
  await lookAfter(25);
  await lookAfter(30);
  expect(await printing.getDelivery(salonScope, "order-1")).toBe("FAILED");
  const [failure = ticket()] = await printing.getFailures(salonScope);
  expect(failure).toMatchObject({ printFailures: 2, lastPrintError: "Sin papel" });

  broken = [];
  // Two calls at the same time share one run; the third, later, finds the ticket printed and
  // returns.
  await Promise.all([printing.retry(failure), printing.retry(failure)]);
  await printing.retry(failure);
  expect(papers).toHaveLength(1);
  expect(await printing.getFailures(salonScope)).toEqual([]);
});

// `broken` is empty, so the fake printer would have taken it: that `papers` stays empty shows that
// the target was refused before.
test("nothing is sent to a printer outside the shop's network", async () => {
  await db.stations.put(testStation({ printerTarget: "8.8.8.8:9100" }));
  await store({});
  await lookAfter(20);
  expect(papers).toEqual([]);
  expect(await stored()).toMatchObject({
    lastPrintError: expect.stringContaining("no es de la red"),
  });
});
