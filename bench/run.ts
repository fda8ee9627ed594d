import { chromium } from "@playwright/test";
import { preview } from "vite";
import { findChromium } from "../testing/browser";
import { printAccounts } from "./accounts";
import { printFirstLoad } from "./firstLoad";
import { answerConsole } from "./platformBackend";
import { printPlatformServer } from "./platformServer";

// npm run bench [-- part of a file's name]
if ("firstLoad.ts".includes(process.argv[2] ?? "")) await printFirstLoad();
if ("accounts.ts".includes(process.argv[2] ?? "")) await printAccounts();
if ("platformServer.ts".includes(process.argv[2] ?? "")) await printPlatformServer();
const server = await preview({
  build: { outDir: "dist/test-app" },
  preview: { host: "127.0.0.1", port: 0 },
  logLevel: "silent", // there is no backend: the application runs offline, and the proxy would say so all the time
});
const address = server.resolvedUrls?.local[0];
if (!address) throw new Error("The measuring page has no address.");

// A profile of its own: without one the database would live in memory.
const browser = await chromium.launchPersistentContext("", { executablePath: findChromium() });
const page = await browser.newPage();
page.on("console", (message) => {
  if (message.type() === "log") console.log(message.text());
});
page.on("pageerror", (error) => console.error(error));
await answerConsole(page);
await page.goto(`${address}bench/page.html?only=${process.argv[2] ?? ""}`);
await page.waitForFunction(() => document.title === "done", undefined, { timeout: 0 });
await browser.close();
await server.close();
