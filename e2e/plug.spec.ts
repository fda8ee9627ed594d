import { setTimeout as wait } from "node:timers/promises";
import {
  type BrowserContext,
  chromium,
  expect,
  type Page,
  test as testAlone,
} from "@playwright/test";
import type { CashShift } from "#core/db/records/cashShift";
import type { Product } from "#core/db/records/product";
import type { Sale, SaleItem } from "#core/db/records/sale";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { test } from "../testing/backend/backendFixture";
import type { TestBackend } from "../testing/backend/testBackend";
import { findChromium } from "../testing/browser";
import { enterWorkplace } from "../testing/host/enterWorkplace";
import { signIn, waitForShop } from "../testing/host/openDemoTill";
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

const press = (page: Page, name: string | RegExp) =>
  page.getByRole("button", { name, exact: true }).last().click();

/** Rings up a bread and a pack of six, S/ 8.50 in all at the demo shop. */
async function fillCheckout(page: Page): Promise<void> {
  await page.getByRole("button", { name: /^Pan francés/i }).click();
  await press(page, /^Six pack/);
  await press(page, "Pagos");
  await press(page, "Exacto");
}

/** Answers the number on the receipt. */
async function sell(page: Page): Promise<string> {
  await fillCheckout(page);
  await press(page, "Validar");
  const receipt = page.getByRole("dialog", { name: "Vista previa de impresión" });
  const number = await receipt
    .getByText(/^\w{4}-\d{6}$/)
    .first()
    .innerText();
  await press(page, "Cerrar");
  return number;
}

interface Books {
  readonly sales: readonly Sale[];
  readonly saleItems: readonly SaleItem[];
  readonly products: readonly Product[];
  readonly cashShifts: readonly CashShift[];
}

/** All sales are alike, so that their number says everything else. */
function expectToAddUp({ sales, saleItems, products, cashShifts }: Books): void {
  const count = sales.length;
  for (const series of new Set(sales.map((sale) => sale.series))) {
    const numbers = sales.filter((sale) => sale.series === series).map((sale) => sale.correlative);
    expect(numbers.sort((a, b) => a - b)).toEqual(numbers.map((_, index) => index + 1));
  }
  expect(saleItems).toHaveLength(2 * count);
  const stockOf = (name: string) => products.find((product) => product.name === name)?.currentStock;
  expect(stockOf("Pan Francés")).toBe(120 - count);
  expect(stockOf("Agua Mineral 625 ml")).toBe(72 - 6 * count);
  const totals = { salesCount: count, totalSales: 8.5 * count, expectedCash: 8.5 * count };
  expect(cashShifts).toEqual([expect.objectContaining(totals)]);
}

/** What the till has on its disk. */
const readBooks = (page: Page): Promise<Books> =>
  page.evaluate(
    () =>
      new Promise((resolve, reject) => {
        const opening = indexedDB.open("Cirvanta_LocalDB");
        opening.onerror = () => reject(opening.error);
        opening.onsuccess = () => {
          const tables = ["sales", "saleItems", "products", "cashShifts"];
          const reading = opening.result.transaction(tables);
          const rows = tables.map((table) => reading.objectStore(table).getAll());
          reading.oncomplete = () => {
            opening.result.close();
            resolve(
              Object.fromEntries(
                tables.map((table, index) => [table, rows[index]?.result]),
              ) as never,
            );
          };
        };
      }),
  );

/** What has reached the backend. */
async function sentBooks({ database }: TestBackend, storeId: string): Promise<Books> {
  const books = { sales: [], saleItems: [], products: [], cashShifts: [] };
  const rows = await database.query<{ entity: keyof Books; data: never }>(
    `select entity, data from sync_records
    where tenant_id = $1 and entity in ('sales', 'saleItems', 'products', 'cashShifts')`,
    [storeId],
  );
  for (const { entity, data } of rows) books[entity].push(data);
  return books;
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

/** Who signed in just before the power went has to do it again. */
async function enterCounter(page: Page, email: string, password: string): Promise<void> {
  const counter = page.getByRole("main").getByRole("button", { name: /^Punto de Venta/ });
  const enter = page.getByRole("button", { name: "Iniciar Sesión" });
  await expect(counter.or(enter)).toBeVisible();
  if (await enter.isVisible()) await signIn(page, email, password);
  await counter.click();
}

async function openShift(page: Page): Promise<void> {
  await press(page, "Abrir Turno");
  await press(page, "Confirmar Apertura de Caja");
  await expect(page.getByText("Turno Abierto")).toBeVisible();
}
