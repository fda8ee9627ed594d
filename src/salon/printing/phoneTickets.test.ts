/*
 * Plays a phone that cannot print and two tills of one restaurant against a backend, to pin down
 * which till puts a kitchen ticket on paper, when, and how often. The phone sends an order and
 * syncs, the tills look for work, and every fake printer writes into one shared list, whose length
 * is the number of papers in the whole store. Time is a variable that the tests move by hand, and
 * devices learn of each other only through sync, so the order of looks, syncs and clock steps is
 * what each test is about.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { TenantId } from "#core/db/records/ids";
import type { Tenant } from "#core/db/records/tenant";
import type { PrintBlock } from "#documents/tickets/printBlockRules";
import { describeBackend } from "../../../testing/backend/describeBackend";
import { testProduct, testTenant } from "../../../testing/records";
import { testOrder, testOrderLine, testStation } from "../../../testing/salonRecords";
import { openTill, type TestTill } from "../../../testing/sync/testTill";
import { KitchenTicketService } from "../kitchen/kitchenTicketService";
import { KitchenPrintService } from "./kitchenPrintService";
import { PhoneTickets } from "./phoneTickets";

// What a phone without printers tells the kitchens, and who of the store's tills puts it on paper.

beforeEach(() => vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] }));
afterEach(() => vi.useRealTimers());

/**
 * Only blocks with a text of their own count. Separators and column rows become empty strings, so
 * the expectations below can't see them.
 */
const textOf = (blocks: readonly PrintBlock[]) =>
  blocks.map((block) => ("text" in block ? block.text : "")).join(" ");

describeBackend("phones that can't print", (backend) => {
  /** It stands still between the steps of a test, however long the machine takes for them. */
  let clock: number;
  // Reads the variable at each call, so every device that holds this function notices a pass at
  // once.
  const nowMs = () => clock;
  // Moves the time of the phone and the tills together. It starts no work by itself: a till acts
  // only when a test has it look.
  const pass = (seconds: number) => {
    clock += seconds * 1000;
  };

  beforeEach(() => {
    clock = Date.now();
  });

  /** A phone and two tills of a restaurant. Each paper names its till. */
  async function openRestaurant(kitchenDelivery: NonNullable<Tenant["kitchenDelivery"]>) {
    const [storeId = ""] = await backend().addBusiness();
    const scope = { tenantId: storeId, storeId };
    const store = testTenant({ id: storeId, kitchenDelivery });
    const dish = testProduct({ id: `${storeId}-dish`, tenantId: storeId, name: "Bife" });
    const station = testStation({
      ...scope,
      id: `${storeId}-grill`,
      printerTarget: "10.0.0.5:9100",
    });
    // These go to the backend before any device opens, because each device fetches them with the
    // sync at the end of openDevice.
    await backend().addRecord(storeId, "tenants", { ...store });
    await backend().addRecord(storeId, "products", { ...dish });
    await backend().addRecord(storeId, "stations", { ...station });
    // Shared by all devices: two entries mean that the store printed twice, whichever till it was.
    const papers: string[] = [];
    const phone = await openDevice(storeId, papers, "WAITER");
    const tills = [await openDevice(storeId, papers), await openDevice(storeId, papers)] as const;

    const order = testOrder({ ...scope, id: `${storeId}-order` });
    await phone.db.openOrders.add(order);

    return {
      ...{ scope, phone, tills, papers },
      async send() {
        const { db, deviceId } = phone;
        const line = { id: `${storeId}-line`, orderId: order.id, productId: dish.id };
        await db.orderLines.add(testOrderLine({ ...scope, ...line }));
        // With CASH_PRINTER no station takes part, so the ticket is for the till itself and goes
        // through printHere.
        const stations = kitchenDelivery === "CASH_PRINTER" ? [] : [station];
        const now = new Date(nowMs()).toISOString();
        const message = { stations, label: "Mesa 4", actorId: "lucia", deviceId, now };
        await new KitchenTicketService(db).sendToKitchen(scope, order.id, {
          ...message,
          forTill: true,
        });
        // The phone goes first: the tills can only fetch the ticket once it has been handed over.
        for (const device of [phone, ...tills]) await device.sync();
      },
    };
  }

  async function openDevice(storeId: TenantId, papers: string[], deviceClass = "POS") {
    const device = await openTill(backend(), storeId, { deviceClass });
    // Returned with the device and read at each call, so a test can break or mend a printer
    // halfway through.
    const settings = { canPrint: deviceClass === "POS", isBroken: false };
    const print = async (blocks: readonly PrintBlock[]) => {
      // Fails before anything is added to the papers, as a printer without paper would.
      if (settings.isBroken) return { status: "failed", attempts: 1, error: "Sin papel" } as const;
      papers.push(textOf(blocks));
      return { status: "printed", attempts: 1 } as const;
    };
    // Both ways of printing end in the same list, and canPrint ignores the station, so one setting
    // turns off the whole device.
    const printer = {
      print: (_target: string, blocks: readonly PrintBlock[]) => print(blocks),
      printHere: print,
      canPrint: () => settings.canPrint,
    };
    const deviceId = () => device.deviceId;
    // Here agree is a real sync: what a till takes travels through the backend, and the other
    // till's claim comes back before either decides to print.
    const till = {
      deviceId,
      tillStoreId: () => (deviceClass === "POS" ? storeId : null),
      agree: async () => void (await device.sync()),
    };
    const phones = new PhoneTickets(device.db, printer, till, nowMs);
    const isOnline = () => device.network === "on";
    const printing = new KitchenPrintService(
      device.db,
      printer,
      phones,
      { deviceId, isOnline },
      nowMs,
    );
    await device.sync();
    // Extends the same object instead of copying it. The closures above read its network, so a
    // test that sets it on the result reaches them too.
    return Object.assign(device, { printing, phones, settings });
  }

  // The looks run side by side, so that the tills compete for a ticket. The syncs follow one by
  // one and spread what came of it.
  async function lookAll(tills: readonly (TestTill & { printing: KitchenPrintService })[]) {
    await Promise.all(tills.map(({ printing }) => printing.look()));
    for (const till of tills) await till.sync();
  }

  test.each(["KITCHEN_PRINTER", "CASH_PRINTER"] as const)(
    "two tills that hear of it at once print it once: %s",
    async (way) => {
      const { send, tills, papers, phone, scope } = await openRestaurant(way);
      await send();
      await lookAll(tills);
      expect(papers).toEqual([expect.stringMatching(/Mesa 4.*BIFE/)]);
      expect(papers.join()).not.toContain("REIMPRESION");
      // A further look after 30 seconds shows that a printed ticket stays done, even once the 20
      // seconds for a replacement are over.
      pass(30);
      await lookAll(tills);
      expect(papers).toHaveLength(1);
      await phone.sync();
      expect(await phone.printing.getFailures(scope)).toEqual([]);
    },
  );

  test("a display has 20 seconds to show it first", async () => {
    const { send, tills, papers } = await openRestaurant("SCREEN");
    await send();
    // A till's wait counts from when it first noticed the ticket, so this look has to come before
    // the clock moves. At 19 seconds nothing may print, at exactly 20 one till does.
    await lookAll(tills);
    pass(19);
    await lookAll(tills);
    expect(papers).toEqual([]);
    pass(1);
    await lookAll(tills);
    expect(papers).toHaveLength(1);
  });

  test("what one till fails at another one prints, and says that it may be there twice", async () => {
    const { send, tills, papers } = await openRestaurant("KITCHEN_PRINTER");
    const [first, second] = tills;
    first.settings.isBroken = true;
    await send();
    await lookAll([first]);
    // Brings the first till's claim to the second one. A ticket that carries takenBy is printed as
    // a copy, since the failed try may still have left paper.
    await second.sync();
    await lookAll([second]);
    expect(papers).toEqual([expect.stringContaining("REIMPRESION")]);
  });

  test("what waited until the kitchen got a printer is the first paper, no copy", async () => {
    const { send, tills, phone, papers, scope } = await openRestaurant("KITCHEN_PRINTER");
    const [till] = tills;
    // Takes the printer's address off the station and keeps it for later. Without one, TicketPaper
    // gives up before it calls a printer, so the two looks make two failures and no paper.
    const [{ printerTarget, ...station } = testStation()] = await till.db.stations.toArray();
    await till.db.stations.put(station);
    await send();
    await lookAll([till]);
    pass(5);
    await lookAll([till]);
    pass(60);
    await phone.sync();
    const [lost] = await phone.printing.getFailures(scope);
    expect(lost).toMatchObject({ printFailures: 2 });

    // The address is spread in only if there is one, so the field is never stored as undefined.
    await till.db.stations.put({ ...station, ...(printerTarget && { printerTarget }) });
    if (lost) await phone.printing.retry(lost);
    for (const device of [phone, till]) await device.sync();
    await lookAll([till]);
    expect(papers).toEqual([expect.stringContaining("BIFE")]);
    expect(papers.join()).not.toContain("REIMPRESION");
  });

  test("a till that dies with the paper in hand is replaced after 20 seconds", async () => {
    const { send, tills, papers, scope } = await openRestaurant("CASH_PRINTER");
    const [first, second] = tills;
    await send();
    const [ticket] = await first.db.kitchenTickets.toArray();
    const takenAt = new Date(nowMs()).toISOString();
    // Claims the ticket without printing it, which is all that is left of a till that dies at this
    // point. The sync after it tells the second till, which then holds back for 20 seconds from
    // takenAt.
    await new KitchenTicketService(first.db).take(scope, ticket?.id ?? "", first.deviceId, takenAt);
    for (const till of tills) await till.sync();
    pass(19);
    await lookAll([second]);
    expect(papers).toEqual([]);
    pass(1);
    await lookAll([second]);
    expect(papers).toEqual([expect.stringContaining("REIMPRESION")]);
  });

  test("a ticket whose dishes are still on their way to the till waits for them", async () => {
    const { send, tills, papers } = await openRestaurant("KITCHEN_PRINTER");
    const [{ db, printing }] = tills;
    await send();
    const lines = await db.orderLines.toArray();
    // Imitates a ticket that arrives ahead of its order lines. Without the wait it would look like
    // one with nothing left to tell, which TicketPaper reports as printed, and the dishes would
    // never reach the kitchen.
    await db.orderLines.clear();
    await printing.look();
    expect((await db.kitchenTickets.toArray())[0]).not.toHaveProperty("printedAt");
    await db.orderLines.bulkAdd(lines);
    await printing.look();
    expect(papers).toEqual([expect.stringContaining("BIFE")]);
  });

  test("tills that are out of touch print it rather twice than not at all", async () => {
    const { send, tills, papers } = await openRestaurant("KITCHEN_PRINTER");
    await send();
    // Cut off only after both tills have the ticket. Neither sees the other's claim, so each finds
    // itself in takenBy and prints.
    for (const till of tills) till.network = "off";
    await lookAll(tills);
    expect(papers).toHaveLength(2);
  });

  test("without any ticket printer the tills show it after 20 seconds, until somebody closes it on one of them", async () => {
    const { send, tills, phone, scope } = await openRestaurant("CASH_PRINTER");
    const [first, second] = tills;
    for (const till of tills) till.settings.canPrint = false;
    await send();
    await lookAll(tills);
    // The tills have known of it for no time yet, so nothing is shown. After 20 seconds both show
    // it, as neither can print.
    expect(await first.phones.getShown()).toBeNull();
    pass(20);
    for (const { phones } of tills) {
      expect(textOf((await phones.getShown())?.blocks ?? [])).toMatch(/COMANDA Mesa 4.*BIFE/);
    }
    pass(20);
    // After 40 seconds the phone reports it although the tills show it: being shown is not yet
    // being read.
    expect(await phone.printing.getFailures(scope)).toHaveLength(1);

    const shown = await first.phones.getShown();
    await first.phones.finishShown(shown?.id ?? "");
    // The till where it was closed syncs first, so that the other two learn of it in the same
    // round.
    for (const device of [first, second, phone]) await device.sync();
    expect(await second.phones.getShown()).toBeNull();
    expect(await phone.printing.getDelivery(scope, `${scope.storeId}-order`)).toBe("ARRIVED");
  });

  test("the phone says that nobody printed it, and has all tills try again", async () => {
    const { send, tills, papers, phone, scope } = await openRestaurant("KITCHEN_PRINTER");
    for (const till of tills) till.settings.isBroken = true;
    await send();
    // Each till fails twice, one after the other, so that each knows of the failures before its
    // turn.
    for (const till of [...tills, ...tills]) await lookAll([till]);
    await phone.sync();
    expect(await phone.printing.getDelivery(scope, `${scope.storeId}-order`)).toBe("WAITING");
    pass(35); // until here it may not have asked what the tills did
    expect(await phone.printing.getFailures(scope)).toEqual([]);
    pass(5);
    const [lost] = await phone.printing.getFailures(scope);
    expect(lost).toBeDefined();

    for (const till of tills) till.settings.isBroken = false;
    // Mended printers alone change nothing: the tills have given up on this ticket until the
    // phone's retry reaches them by sync.
    await lookAll(tills);
    expect(papers).toEqual([]);
    if (lost) await phone.printing.retry(lost);
    for (const device of [phone, ...tills]) await device.sync();
    await lookAll(tills);
    expect(papers).toHaveLength(1);
    await phone.sync();
    expect(await phone.printing.getFailures(scope)).toEqual([]);
  });

  test("after a time without connection the others get theirs before anybody is told to run", async () => {
    const { send, phone, scope } = await openRestaurant("SCREEN");
    phone.network = "off";
    await send();
    // Ten minutes offline are reported as a failure, since nobody else can know of the ticket.
    pass(600);
    expect(await phone.printing.getFailures(scope)).toHaveLength(1);

    phone.network = "on";
    // Back online the same ticket is no failure at first, because the others need time to fetch
    // and print it. It is one again if 60 more seconds bring no news.
    expect(await phone.printing.getFailures(scope)).toEqual([]);
    pass(60);
    expect(await phone.printing.getFailures(scope)).toHaveLength(1);
  });
});
