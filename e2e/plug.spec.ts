import { setTimeout as wait } from "node:timers/promises";
import {
  type BrowserContext,
  chromium,
  expect,
  type Page,
  test as testAlone,
} from "@playwright/test";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { test } from "../testing/backend/backendFixture";
import { findChromium } from "../testing/browser";
import {
  enterCounter,
  expectToAddUp,
  fillCheckout,
  openShift,
  press,
  readBooks,
  sell,
  sentBooks,
} from "../testing/host/alikeSales";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { waitForShop } from "../testing/host/openDemoTill";
import { openTill } from "../testing/host/openTill";

// More of them, each at another moment: KILLS=100 npx playwright test plug
const kills = Number(process.env.KILLS ?? 6);
/** A sale is written within this time, and no longer in the middle after it. */
const writingMs = 12;

test("a till that dies in the middle of a charge has the whole sale or nothing of it", async ({
  backend,
}) => {
  test.setTimeout(120_000 + kills * 30_000);
  const shop = await backend.addDemoShop();
  const profile = test.info().outputPath("profile");
  const shownNumbers: string[] = [];

  async function startTill() {
    const context = await launchProfile(profile, backend.url);
    const [page = await context.newPage()] = context.pages();
    await announceSales(page);
    await openTill(page, shop.till);
    if (shownNumbers.length === 0) await waitForShop(page);
    await enterCounter(page, shop.cashier, shop.password);
    const books = await readBooks(page);
    if (shownNumbers.length > 0) expectToAddUp(books);
    const numbers = books.sales.map((sale) => formatDocumentNumber(sale.series, sale.correlative));
    expect(numbers).toEqual(expect.arrayContaining(shownNumbers));
    return { context, page };
  }

  for (let kill = 1; kill <= kills; kill += 1) {
    const { context, page } = await startTill();
    const browserProcess = await findProcess(context);
    const death = context.waitForEvent("close", { timeout: 0 });
    if (kill === 1) await openShift(page);
    shownNumbers.push(await sell(page));

    await fillCheckout(page);
    const writing = nextSale(page);
    const lastPress = press(page, "Validar");
    await writing;
    // The golden ratio spreads the moments evenly, however many there are.
    await wait(((kill * 0.618_034) % 1) * writingMs);
    process.kill(-browserProcess, "SIGKILL"); // and all processes that it started
    await Promise.allSettled([lastPress, death]);
  }

  const { context, page } = await startTill();
  await sell(page);
  await expect(page.getByRole("status", { name: "Sincronización" })).toHaveText("Sincronizado");
  const books = await readBooks(page);
  expectToAddUp(books);
  const sent = await sentBooks(backend, shop.id);
  expectToAddUp(sent);
  expect(sent.sales).toHaveLength(books.sales.length);
  await context.close();
});

testAlone("a sale is on the disk before the till calls it stored", async ({ page }) => {
  await announceSales(page);
  await enterWorkplace(page, "vista=POS&turno");
  const writing = nextSale(page);
  await sell(page);
  // Otherwise a power cut takes the sales of the last half minute away.
  expect(await writing).toBe("strict");
});

/** From now on the page says when it begins to write a sale. */
const announceSales = (page: Page) =>
  page.addInitScript(() => {
    const { transaction } = IDBDatabase.prototype;
    IDBDatabase.prototype.transaction = function (...how) {
      const begun = transaction.apply(this, how);
      const writesSale = begun.mode === "readwrite" && begun.objectStoreNames.contains("sales");
      if (writesSale) console.info("Writing a sale:", begun.durability);
      return begun;
    };
  });

/** Answers how durable it will be. */
async function nextSale(page: Page): Promise<string | undefined> {
  const message = await page.waitForEvent("console", (said) =>
    said.text().startsWith("Writing a sale:"),
  );
  return message.text().split(" ").at(-1);
}

/** A browser with a profile that outlives it. */
const launchProfile = (profile: string, baseURL: string): Promise<BrowserContext> =>
  chromium.launchPersistentContext(profile, {
    executablePath: findChromium(),
    baseURL,
    viewport: { width: 1366, height: 768 },
  });

async function findProcess(context: BrowserContext): Promise<number> {
  const devtools = await context.browser()?.newBrowserCDPSession();
  const { processInfo = [] } = (await devtools?.send("SystemInfo.getProcessInfo")) ?? {};
  const browser = processInfo.find(({ type }) => type === "browser");
  if (!browser) throw new Error("The browser doesn't say which process it is.");
  return browser.id;
}
