import { isDesktopShell } from "#app/host/nativeHost";
import {
  isAndroidPrinterAvailable,
  listAndroidPrinters,
  listDesktopPrinters,
  type PrinterInfo,
  sendToAndroidPrinter,
  sendToDesktopPrinter,
} from "#app/host/printers";

export interface PrintJob {
  readonly printerId: string;
  readonly bytes: Uint8Array;
}

/** One way from this device to a printer. */
export interface PrintTransport {
  readonly transport: "native" | "bluetooth" | "browser";
  /** Whether printers get the bytes as they are, so that they can cut the paper and open the drawer. */
  readonly rawBytes: boolean;
  readonly isAvailable: () => boolean;
  readonly listPrinters: () => Promise<readonly PrinterInfo[]>;
  /** Resolves when the printer took the bytes; fails otherwise. */
  readonly send: (job: PrintJob) => Promise<void>;
}

const desktopTransport: PrintTransport = {
  transport: "native",
  rawBytes: true,
  isAvailable: isDesktopShell,
  listPrinters: listDesktopPrinters,
  send: ({ printerId, bytes }) => sendToDesktopPrinter(printerId, bytes),
};

const androidTransport: PrintTransport = {
  transport: "bluetooth",
  rawBytes: true,
  isAvailable: isAndroidPrinterAvailable,
  listPrinters: listAndroidPrinters,
  send: ({ printerId, bytes }) => sendToAndroidPrinter(printerId, bytes),
};

const browserTransport: PrintTransport = {
  transport: "browser",
  rawBytes: false,
  isAvailable: () => typeof window !== "undefined" && typeof window.print === "function",
  listPrinters: async () => [{ id: "system", name: "Impresora del sistema", connection: "system" }],
  send: async () => window.print(),
};

export const pickPrintTransport = (
  candidates: readonly PrintTransport[] = [desktopTransport, androidTransport],
): PrintTransport => candidates.find((candidate) => candidate.isAvailable()) ?? browserTransport;
