import { setTimeout as wait } from "node:timers/promises";
import { type BrowserContext, chromium, type Page } from "@playwright/test";
import { findPageBrowser } from "../browser";

export interface OpenBrowser {
  readonly context: BrowserContext;
  readonly page: Page;
}

/** A browser whose profile outlives it. */
export async function openBrowserOn(
  profile: string,
  baseURL: string | undefined,
): Promise<OpenBrowser> {
  const context = await chromium.launchPersistentContext(profile, {
    executablePath: findPageBrowser(),
    ...(baseURL && { baseURL }),
  });
  return { context, page: await context.newPage() };
}

/** The process to kill in place of a power cut: all others of the browser end with it. */
export async function findProcess(context: BrowserContext): Promise<number> {
  const devtools = await context.browser()?.newBrowserCDPSession();
  const { processInfo = [] } = (await devtools?.send("SystemInfo.getProcessInfo")) ?? {};
  const browser = processInfo.find(({ type }) => type === "browser");
  if (!browser) throw new Error("The browser doesn't say which process it is.");
  return browser.id;
}

/** From now on the page says when it begins to write to a table. */
export const announceWriting = (page: Page, table: string): Promise<unknown> =>
  page.addInitScript((name) => {
    const { transaction } = IDBDatabase.prototype;
    IDBDatabase.prototype.transaction = function (...how) {
      const begun = transaction.apply(this, how);
      const isWriting = begun.mode === "readwrite" && begun.objectStoreNames.contains(name);
      if (isWriting) console.info(`Writing ${name}`);
      return begun;
    };
  }, table);

/** Kills the browser while the press writes to the announced table. The moments of several kills are spread evenly. */
export async function dieWhileWriting(
  { context, page }: OpenBrowser,
  writing: { readonly table: string; readonly ms: number; readonly kill: number },
  press: () => Promise<void>,
): Promise<void> {
  const browserProcess = await findProcess(context);
  const death = context.waitForEvent("close", { timeout: 0 });
  const begun = page.waitForEvent("console", (said) => said.text() === `Writing ${writing.table}`);
  const lastPress = press();
  await begun;
  await wait(((writing.kill * 0.618_034) % 1) * writing.ms); // the golden ratio
  process.kill(browserProcess, "SIGKILL");
  await Promise.allSettled([lastPress, death]);
}
