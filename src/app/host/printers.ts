// Raw bytes to a printer, through the desktop shell or the Android host's printer plugin.

import { runDesktopCommand } from "./desktopCommands";
import { callZeltoPlugin, hasZeltoPlugin } from "./zeltoPlugins";

const connections = ["usb", "serial", "bluetooth", "system"] as const;

export interface PrinterInfo {
  readonly id: string;
  readonly name: string;
  readonly connection: (typeof connections)[number];
}

export async function listDesktopPrinters(): Promise<readonly PrinterInfo[]> {
  return parsePrinters(await runDesktopCommand("printer_list"));
}

/** Resolves when the printer took the bytes; fails otherwise. */
export async function sendToDesktopPrinter(printerId: string, data: Uint8Array): Promise<void> {
  await runDesktopCommand("printer_send", { printerId, data: Array.from(data) });
}

export function isAndroidPrinterAvailable(): boolean {
  return hasZeltoPlugin("ZeltoPrinter");
}

export async function listAndroidPrinters(): Promise<readonly PrinterInfo[]> {
  const answer = await callPrinterPlugin("list");
  return parsePrinters((answer as { printers?: unknown } | null | undefined)?.printers);
}

/** Resolves when the printer took the bytes; fails otherwise. */
export async function sendToAndroidPrinter(printerId: string, data: Uint8Array): Promise<void> {
  await callPrinterPlugin("send", { printerId, data: Array.from(data) });
}

async function callPrinterPlugin(operation: string, options?: object): Promise<unknown> {
  if (!isAndroidPrinterAvailable()) {
    throw new Error("Impresion Bluetooth no disponible en este equipo");
  }
  return callZeltoPlugin("ZeltoPrinter", operation, options);
}

function parsePrinters(answer: unknown): readonly PrinterInfo[] {
  if (!Array.isArray(answer)) return [];
  return answer.flatMap((entry: unknown) => {
    const { id, name, connection } = (entry ?? {}) as Record<string, unknown>;
    if (typeof id !== "string" || typeof name !== "string") return [];
    // A printer on a kind of cable we don't know still prints.
    return [
      { id, name, connection: connections.find((known) => known === connection) ?? "system" },
    ];
  });
}
