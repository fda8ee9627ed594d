import { chromium } from "@playwright/test";
import { preview } from "vite";
import { findChromium } from "../testing/browser";

// npm run bench [-- part of a file's name]
const server = await preview({
  build: { outDir: "dist/test-app" },
  preview: { host: "127.0.0.1", port: 0 },
});
const address = server.resolvedUrls?.local[0];
if (!address) throw new Error("The measuring page has no address.");

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
page.on("console", (message) => console.log(message.text()));
page.on("pageerror", (error) => console.error(error));
await page.goto(`${address}bench?only=${process.argv[2] ?? ""}`);
await page.waitForFunction(() => document.title === "done", undefined, { timeout: 0 });
await browser.close();
await server.close();
