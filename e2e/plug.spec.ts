/*
 * Kills the browser while a till is writing, opens the same profile again and checks that the
 * stored books hold the whole step or nothing of it. In a killing round the page reports its write
 * transactions on the console, nextWrite catches the report, a short wait picks the moment and
 * SIGKILL ends the process. The profile folder on the disk carries the state from one browser to
 * the next. The reporting has to be set up before the page loads, and the listening has to begin
 * before the press that writes. One test kills nothing and looks at the durability of the sale's
 * transaction instead.
 */
import { setTimeout as wait } from "node:timers/promises";
import {
  type BrowserContext,
  chromium,
  expect,
  type Page,
  test as testAlone,
} from "@playwright/test";
import type { Product } from "#core/db/records/product";
import type { Sale } from "#core/db/records/sale";
import type { OpenOrder, OrderLine } from "#core/db/records/salon";
import type { ServiceOrder, ServiceOrderLine } from "#core/db/records/serviceOrder";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { test } from "../testing/backend/backendFixture";
import { findPageBrowser } from "../testing/browser";
import {
  type Books,
  enterCounter,
  expectToAddUp,
  fillCheckout,
  openShift,
  press,
  readBooks,
  sell,
  sentBooks,
} from "../testing/host/alikeSales";
import { findProcess } from "../testing/host/dyingBrowser";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { waitForShop } from "../testing/host/openDemoTill";
import { openTill } from "../testing/host/openTill";
import { readStored } from "../testing/host/readStored";

// More of them, each at another moment: KILLS=100 npx playwright test plug
const kills = Number(process.env.KILLS ?? 6);
/** A sale is written within this time, and no longer in the middle after it. */
const writingMs = 12;
/** Packages take longer: a read and a write for each part, until all of it is on the disk. */
const packingMs = 200;
/** A charge that also hands the device over. */
const repairMs = 40;

test("a till that dies in the middle of a charge has the whole sale or nothing of it", async ({
  backend,
}) => {
  const shop = await backend.addDemoShop();
  // One profile for all rounds, so that what a killed browser left behind is what the next one
  // starts with.
  const profile = test.info().outputPath("profile");
  // Numbers of the sales that were completed on the screen. A killed charge never adds its number
  // here, because nobody was shown one.
  const shownNumbers: string[] = [];

  // Both the way into a round and the check of the round before: the books are read after the
  // restart and compared with what was shown. That is why it is called once more after the loop,
  // or the last kill would go unchecked.
  async function startTill() {
    const context = await launchProfile(profile, backend.url);
    const [page = await context.newPage()] = context.pages();
    await announceWrites(page, "sales");
    await openTill(page, shop.till);
    // Only the first start has an empty profile and must wait for the shop to arrive. Later starts
    // find it on the disk.
    if (shownNumbers.length === 0) await waitForShop(page);
    await enterCounter(page, shop.cashier, shop.password);
    const books = await readBooks(page);
    if (shownNumbers.length > 0) expectToAddUp(books);
    const numbers = books.sales.map((sale) => formatDocumentNumber(sale.series, sale.correlative));
    // The books may hold more than the shown numbers, since a killed charge can have been stored
    // in full. They may not hold fewer: a sale that was shown must have survived.
    expect(numbers).toEqual(expect.arrayContaining(shownNumbers));
    return { context, page };
  }

  for (let kill = 1; kill <= kills; kill += 1) {
    const { context, page } = await startTill();
    const browserProcess = await findProcess(context);
    // Listened for before the kill, so that the event can't slip by. A timeout of 0 means no
    // limit, as the browser lives on for the rest of the round.
    const death = context.waitForEvent("close", { timeout: 0 });
    // The shift is stored in the profile too, so it is opened in the first round and found open in
    // the others.
    if (kill === 1) await openShift(page);
    shownNumbers.push(await sell(page));

    await fillCheckout(page);
    // Begins to listen before the press. The other way round, the write could be announced while
    // nobody listens, and the test would wait for one that never comes.
    const writing = nextWrite(page);
    // Not awaited, because the browser may die before the press is answered.
    const lastPress = press(page, "Validar");
    await writing;
    // The golden ratio spreads the moments evenly, however many there are.
    await wait(((kill * 0.618_034) % 1) * writingMs);
    // SIGKILL can't be caught, so the browser gets no chance to finish or tidy up. With 12 ms, the
    // first kill comes about 7.4 ms after the write began, the second 2.8 ms and the third 10.2
    // ms.
    process.kill(browserProcess, "SIGKILL");
    // The press may fail with the browser, and allSettled accepts that. Waiting for the close as
    // well keeps the next round from opening the profile while the old browser still has it.
    await Promise.allSettled([lastPress, death]);
  }

  const { context, page } = await startTill();
  await sell(page);
  // The backend's books are compared only after the till says that everything is sent; before that
  // they could rightly be shorter.
  await expect(page.getByRole("status", { name: "Sincronización" })).toHaveText("Sincronizado");
  const books = await readBooks(page);
  expectToAddUp(books);
  const sent = await sentBooks(backend, shop.id);
  expectToAddUp(sent);
  // Equal lengths also cover the charges that were killed: one that was stored has to reach the
  // backend, and none may arrive twice.
  expect(sent.sales).toHaveLength(books.sales.length);
  await context.close();
});

testAlone("a sale is on the disk before the till calls it stored", async ({ page }) => {
  await announceWrites(page, "sales");
  await enterWorkplace(page, "vista=POS&turno");
  // Killing a process doesn't lose what the system still holds in memory for the disk, so the
  // kills can't show this. The test reads the durability of the transaction instead.
  const writing = nextWrite(page);
  await sell(page);
  // Otherwise a power cut takes the sales of the last half minute away.
  expect(await writing).toBe("strict");
});

testAlone("packages are made whole or not at all, whenever the power goes", async ({ baseURL }) => {
  const profile = testAlone.info().outputPath("profile");
  async function openPacks(settings?: string) {
    const context = await launchProfile(profile, baseURL ?? "");
    const [page = await context.newPage()] = context.pages();
    await announceWrites(page, "syncQueue"); // only stock that moves goes there
    // Settings prepare the shop in the first browser. Without them the page opens on what the
    // profile already holds, which is what the rounds are to check.
    if (settings) await enterWorkplace(page, settings);
    else await page.goto("/");
    await page.getByRole("main").getByTitle("Packs y Combos", { exact: true }).click();
    const packs = page.getByRole("row", { name: "Caja dulce" });
    await expect(packs).toBeVisible();
    const { products } = await readStored<Pick<Books, "products">>(page, ["products"]);
    const stockOf = (name: RegExp) => products.find((one) => name.test(one.name))?.currentStock;
    // The number of finished packages tells how much of their parts must be gone: with 1 made, 20
    // croissants and 36 alfajores are left. A package without its parts taken, or parts taken
    // without a package, breaks the equation.
    const made = Number(stockOf(/^Caja dulce/));
    // Two croissants and three alfajores are in each.
    expect([stockOf(/^Croissant/), stockOf(/^Alfajor/)]).toEqual([22 - 2 * made, 39 - 3 * made]);
    return { context, page, packs };
  }

  const { context: first } = await openPacks("rol=ADMIN&combos=4");
  await first.close();
  for (let kill = 1; kill <= kills; kill += 1) {
    const { context, page, packs } = await openPacks();
    const browserProcess = await findProcess(context);
    const death = context.waitForEvent("close", { timeout: 0 });
    // This press only opens the dialog. The listening begins after it, so that the moment is
    // counted from the write that the dialog's own button starts.
    await packs.getByRole("button", { name: "Armar", exact: true }).click();
    const writing = nextWrite(page);
    const lastPress = page.getByRole("dialog").getByRole("button", { name: "Armar" }).click();
    await writing;
    await wait(((kill * 0.618_034) % 1) * packingMs);
    process.kill(browserProcess, "SIGKILL");
    await Promise.allSettled([lastPress, death]);
  }
  const { context } = await openPacks();
  await context.close();
});

testAlone("a repair is paid and handed over whole or not at all", async ({ baseURL }) => {
  for (let kill = 1; kill <= kills; kill += 1) {
    // A new profile for each kill, since every round needs the same unpaid order and a till
    // without sales.
    const profile = testAlone.info().outputPath(`profile-${kill}`);
    const context = await launchProfile(profile, baseURL ?? "");
    const [page = await context.newPage()] = context.pages();
    await announceWrites(page, "serviceOrders");
    await enterWorkplace(page, "rol=ADMIN&turno&ventas=0&reparaciones=0&vista=SERVICE_ORDERS");
    await press(page, /OS01-000001/);
    await press(page, "Cobrar");
    await page.getByLabel("El cliente se lleva el equipo ahora").check();
    await press(page, "Cobrar S/ 240.00");
    await press(page, "Exacto");
    const browserProcess = await findProcess(context);
    const death = context.waitForEvent("close", { timeout: 0 });
    const writing = nextWrite(page);
    const lastPress = press(page, "Validar");
    await writing;
    await wait(((kill * 0.618_034) % 1) * repairMs);
    process.kill(browserProcess, "SIGKILL");
    await Promise.allSettled([lastPress, death]);

    const books = await readRepairs(profile, baseURL ?? "");
    // The sale decides which of the two states is expected. If it is there, the order must be
    // delivered, both its lines charged and one screen taken from the three; if not, nothing of
    // that may have happened.
    const isPaid = books.sales.length === 1;
    const order = books.serviceOrders.find(({ id }) => id === "received");
    const lines = books.serviceOrderLines.filter(({ orderId }) => orderId === "received");
    const screen = books.products.find(({ id }) => id === "screen-a54");
    expect({
      status: order?.status,
      charged: lines.filter(({ saleId }) => saleId !== undefined).length,
      stock: screen?.currentStock,
    }).toEqual(
      isPaid
        ? { status: "ENTREGADO", charged: 2, stock: 2 }
        : { status: "RECIBIDO", charged: 0, stock: 3 },
    );
  }
});

interface RepairBooks {
  readonly sales: readonly Sale[];
  readonly products: readonly Product[];
  readonly serviceOrders: readonly ServiceOrder[];
  readonly serviceOrderLines: readonly ServiceOrderLine[];
}

/**
 * Opens the profile of the killed browser again and reads the tables the repair touches. The page
 * goes to the app first, because a browser keeps stored data by origin.
 */
async function readRepairs(profile: string, baseURL: string): Promise<RepairBooks> {
  const context = await launchProfile(profile, baseURL);
  const [page = await context.newPage()] = context.pages();
  await page.goto("/");
  const tables = ["sales", "products", "serviceOrders", "serviceOrderLines"] as const;
  const books = await readStored<RepairBooks>(page, tables);
  await context.close();
  return books;
}
testAlone(
  "an account and its sale are stored together, whenever the power goes",
  async ({ baseURL }) => {
    const profile = testAlone.info().outputPath("profile");
    async function openSalon(settings?: string) {
      const context = await launchProfile(profile, baseURL ?? "");
      const [page = await context.newPage()] = context.pages();
      await announceWrites(page, "sales");
      if (settings) await enterWorkplace(page, settings);
      else await page.goto("/");
      await page
        .getByRole("main")
        .getByRole("button", { name: /^Salón/ })
        .click();
      // Waits for the tables of the room to be drawn before the books are read.
      await expect(page.getByRole("button", { name: /^Mesa 1, Libre/ })).toBeVisible();

      const stored = await readStored<Books & { openOrders: OpenOrder[]; orderLines: OrderLine[] }>(
        page,
        ["openOrders", "orderLines", "sales", "cashShifts"],
      );
      const { openOrders, orderLines, sales } = stored;
      // Lines that are not paid have no saleId and fall out: "a", undefined, "b" becomes "a", "b".
      // Both lists are sorted, so only their contents count, and an id that occurs twice on one
      // side shows up as a difference.
      const paid = orderLines.flatMap(({ saleId }) => saleId ?? []).sort();
      expect(sales.map(({ id }) => id).sort()).toEqual(paid); // each pays one dish
      const closed = openOrders.filter(({ status }) => status === "CLOSED");
      // The same from the account's side: a closed account without a sale, or a sale whose account
      // is still open, makes the lists differ.
      expect(closed.map(({ id }) => id).sort()).toEqual(sales.map(({ orderId }) => orderId).sort());
      return { context, page, sales };
    }

    const { context: first } = await openSalon("restaurante&turno&ventas=0");
    await first.close();
    for (let kill = 1; kill <= kills; kill += 1) {
      const { context, page } = await openSalon();
      const browserProcess = await findProcess(context);
      const death = context.waitForEvent("close", { timeout: 0 });
      await press(page, "Para llevar o mostrador");
      await press(page, /^Causa limeña/);
      await press(page, /^Agregar a la cuenta/);
      await press(page, "Cobrar");
      await press(page, "Exacto");
      const writing = nextWrite(page);
      const lastPress = press(page, "Validar");
      await writing;
      // Twice the window of a plain sale, so 24 ms: the first kill comes after about 14.8 ms.
      await wait(((kill * 0.618_034) % 1) * 2 * writingMs);
      process.kill(browserProcess, "SIGKILL");
      await Promise.allSettled([lastPress, death]);
    }
    const { context } = await openSalon();
    await context.close();
  },
);

/** From now on the page says when it begins to write into the table. */
const announceWrites = (page: Page, table: string) =>
  page.addInitScript((name) => {
    // Runs in the page before its own scripts, on each load after this call, so the app already
    // gets the wrapped method. The table's name is handed in as an argument, because the function
    // is sent to the browser and can't see variables of the test.
    const { transaction } = IDBDatabase.prototype;
    // A plain function and not an arrow, because the original method needs the database as its
    // "this".
    IDBDatabase.prototype.transaction = function (...how) {
      const begun = transaction.apply(this, how);
      // Reading transactions and writes to other tables stay silent, or they would start the clock
      // too early. The report comes when the transaction is opened, before anything is put into
      // it.
      const isWriting = begun.mode === "readwrite" && begun.objectStoreNames.contains(name);
      if (isWriting) console.info("Writing:", begun.durability);
      return begun;
    };
  }, table);

/** Answers how durable it will be. */
async function nextWrite(page: Page): Promise<string | undefined> {
  // Takes the first announcement after the call. Its text is "Writing: strict" or the like, and
  // the last word is the durability.
  const message = await page.waitForEvent("console", (said) => said.text().startsWith("Writing:"));
  return message.text().split(" ").at(-1);
}

/** A browser with a profile that outlives it. */
const launchProfile = (profile: string, baseURL: string): Promise<BrowserContext> =>
  chromium.launchPersistentContext(profile, {
    executablePath: findPageBrowser(),
    baseURL,
    viewport: { width: 1366, height: 768 },
  });
