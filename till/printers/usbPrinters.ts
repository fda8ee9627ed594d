/*
 * Finds printers as device files and writes to them without blocking. The id in the list is the
 * path that sendToUsb opens.
 */
import { constants } from "node:fs";
import { open, readdir } from "node:fs/promises";
import { setTimeout as wait } from "node:timers/promises";
import { type Printer, printerSilent } from "./printer";

const folder = "/dev/usb";

/** Printers on a cable that no spooler of the system has taken. */
export async function listUsbPrinters(): Promise<readonly Printer[]> {
  // Without any such printer the folder may not exist, which counts as an empty list.
  const names = await readdir(folder).catch(() => []);
  return names
    .filter((name) => /^lp\d+$/.test(name))
    .map((name) => ({
      id: `${folder}/${name}`,
      name: `Impresora USB ${name.slice(2)}`,
      connection: "usb",
    }));
}

/** A printer that is off or full would hold an ordinary write for ever. */
export async function sendToUsb(path: string, data: Uint8Array, patienceMs = 5000): Promise<void> {
  const device = await open(path, constants.O_WRONLY | constants.O_NONBLOCK).catch(() => {
    throw new Error(
      "Zelto no puede abrir la impresora. Revisa que esté encendida y que tu usuario pueda imprimir (grupo lp).",
    );
  });
  try {
    let sent = 0;
    let lastProgressAt = Date.now();
    while (sent < data.length) {
      try {
        // The device may take only a part: if 1000 of 3000 bytes went, the next write starts at
        // byte 1000.
        sent += (await device.write(data, sent)).bytesWritten;
        lastProgressAt = Date.now();
      } catch (error) {
        const isFull = (error as NodeJS.ErrnoException).code === "EAGAIN";
        // Patience counts from the last progress, so a long ticket may take longer in all. Errors
        // other than a full device fail at once.
        if (!isFull || Date.now() - lastProgressAt > patienceMs) throw new Error(printerSilent);
        await wait(50);
      }
    }
  } finally {
    await device.close();
  }
}
