import { chromium, type Page } from "@playwright/test";
import { preview } from "vite";
import ensureChromium, { findChromium } from "../testing/browser";
import { printAccounts } from "./node/accounts";
import { printBusyTills } from "./node/busyTills";
import { printFirstLoad } from "./node/firstLoad";
import { printGreedyAccount } from "./node/greedyAccount";
import { printLongPast } from "./node/longPast";
import { printPlatformServer } from "./node/platformServer";
import { answerConsole } from "./platformBackend";

// npm run bench [-- part of a file's name]
const wanted = process.argv[2] ?? "";
if ("firstLoad.ts".includes(wanted)) await printFirstLoad();
if ("accounts.ts".includes(wanted)) await printAccounts();
if ("busyTills.ts".includes(wanted)) await printBusyTills();
if ("greedyAccount.ts".includes(wanted)) await printGreedyAccount();
if ("longPast.ts".includes(wanted)) await printLongPast();
if ("platformServer.ts".includes(wanted)) await printPlatformServer();
const server = await preview({
  build: { outDir: "dist/test-app" },
  preview: { host: "127.0.0.1", port: 0 },
  logLevel: "silent", // there is no backend: the application runs offline, and the proxy would say so all the time
});
const address = server.resolvedUrls?.local[0];
if (!address) throw new Error("The measuring page has no address.");

ensureChromium();
// A profile of its own: without one the database would live in memory.
const browser = await chromium.launchPersistentContext("", { executablePath: findChromium() });
const page = await browser.newPage();
page.on("console", (message) => {
  if (message.type() === "log") console.log(message.text());
});
await answerConsole(page);
const failed = await Promise.race([measure(page), firstFault(page)]).finally(async () => {
  await browser.close();
  await server.close();
});
if (failed > 0) throw new Error(`${failed} measurements failed.`);

/** Answers how many measurements failed. */
async function measure(page: Page): Promise<number> {
  await page.goto(`${address}bench/page.html?only=${wanted}`);
  return page.evaluate<number>("measured");
}

/** What nobody catches in the page may be what a measurement waits for. */
function firstFault(page: Page): Promise<never> {
  return new Promise((_, reject) => {
    page.on("pageerror", reject);
  });
}
