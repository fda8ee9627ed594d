import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { type Browser, chromium, type Page } from "@playwright/test";
import type { TillProgram } from "./tillProgram";

/** The page in the till's window. */
export async function openTillPage(till: TillProgram): Promise<Page> {
  const portFile = join(till.folder, "navegador/DevToolsActivePort");
  let browser: Browser | undefined;
  while (!browser) {
    if (!till.isRunning()) throw new Error(`The program ended early: ${till.said()}`);
    const port = existsSync(portFile) && readFileSync(portFile, "utf8").split("\n")[0];
    // The file of the last start may still lie there.
    if (port)
      browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`).catch(() => undefined);
    await wait(100);
  }
  for (;;) {
    const page = browser.contexts()[0]?.pages()[0];
    if (page?.url().startsWith("http")) return page;
    await wait(100);
  }
}
