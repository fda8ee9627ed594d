import { readFileSync } from "node:fs";
import { fileURLToPath } from "node:url";
import type { Page } from "@playwright/test";

const script = readFileSync(fileURLToPath(new URL("./hostDouble.js", import.meta.url)), "utf8");

interface Printer {
  id: string;
  name: string;
  connection: string;
}

interface HostOptions {
  /** By operation ("printer_send", "Share.share"): the text it fails with. */
  failures?: Record<string, string>;
  printers?: Printer[];
}

interface DesktopOptions extends HostOptions {
  update?: { version: string };
}

interface AndroidOptions extends HostOptions {
  /** Plugins that this host lacks, for example "ZeltoKiosk". */
  missingPlugins?: string[];
  sharedFile?: SharedFile;
}

interface SharedFile {
  mimeType: string;
  /** In Base64. */
  data: string;
}

interface HostCall {
  name: string;
  args: Record<string, unknown>;
}

interface HostDouble {
  printers: Printer[];
  calls: HostCall[];
  failures: Record<string, string>;
  update: { version: string } | null;
  isConnected: boolean;
  sharedFile: SharedFile | null;
  files: Record<string, string>;
  printed: { printerId: string; data: number[] }[];
  printedText(): string;
  emit(plugin: string, event: string, data?: object): void;
  listenerCount(plugin: string, event: string): number;
}

declare global {
  interface Window {
    hostDouble: HostDouble;
  }
}

/** Opens every later page of this tab inside the desktop shell. Call it before `page.goto`. */
export async function installDesktopHost(page: Page, options: DesktopOptions = {}) {
  await install(page, { kind: "desktop", ...options });
  return {
    ...commonControls(page),
    setUpdate: (update: { version: string } | null) =>
      page.evaluate((found) => {
        window.hostDouble.update = found;
      }, update),
  };
}

/** Opens every later page of this tab inside the Android host. Call it before `page.goto`. */
export async function installAndroidHost(page: Page, options: AndroidOptions = {}) {
  await install(page, { kind: "android", ...options });
  const emit = (plugin: string, event: string, data: object = {}) =>
    page.evaluate(([to, name, content]) => window.hostDouble.emit(to, name, content), [
      plugin,
      event,
      data,
    ] as const);
  return {
    ...commonControls(page),
    pressBack: () => emit("App", "backButton", { canGoBack: false }),
    setActive: (isActive: boolean) => emit("App", "appStateChange", { isActive }),
    async setConnected(connected: boolean) {
      await page.evaluate((isConnected) => {
        window.hostDouble.isConnected = isConnected;
      }, connected);
      await emit("Network", "networkStatusChange", { connected });
    },
    /** Shares a file from another application into this one. */
    async shareFile(file: SharedFile) {
      await page.evaluate((shared) => {
        window.hostDouble.sharedFile = shared;
      }, file);
      await emit("ZeltoShareTarget", "shareReceived");
    },
    /** What the application wrote into the device's cache, by path, in Base64. */
    files: () => page.evaluate(() => window.hostDouble.files),
    listenerCount: (plugin: string, event: string) =>
      page.evaluate(([of, name]) => window.hostDouble.listenerCount(of, name), [
        plugin,
        event,
      ] as const),
  };
}

async function install(page: Page, options: object): Promise<void> {
  const setOptions = `window.hostDoubleOptions = ${JSON.stringify(options)};`;
  await page.addInitScript({ content: `${setOptions}\n${script}` });
}

function commonControls(page: Page) {
  return {
    /** The arguments of every call of one operation, oldest first. */
    calls: (name: string) =>
      page.evaluate(
        (wanted) =>
          window.hostDouble.calls.filter((call) => call.name === wanted).map((call) => call.args),
        name,
      ),
    /** From now on the operation fails with this text; null lets it work again. */
    setFailure: (name: string, message: string | null) =>
      page.evaluate(
        ([operation, text]) => {
          if (text === null) delete window.hostDouble.failures[operation];
          else window.hostDouble.failures[operation] = text;
        },
        [name, message] as const,
      ),
    printed: () => page.evaluate(() => window.hostDouble.printed),
    printedText: () => page.evaluate(() => window.hostDouble.printedText()),
  };
}
