import { listCupsPrinters, sendToCups } from "./cupsPrinters";
import { privateAddress, sendToNetwork } from "./networkPrinters";
import type { Printer } from "./printer";
import { listUsbPrinters, sendToUsb } from "./usbPrinters";
import { listWindowsPrinters, sendToWindows } from "./windowsPrinters";

interface PrinterKind {
  readonly list: () => Promise<readonly Printer[]>;
  /** Resolves once the printer itself has the bytes. Fails when it doesn't take them, and then never prints them later. */
  readonly send: (id: string, data: Uint8Array) => Promise<void>;
}

const kinds: readonly PrinterKind[] =
  process.platform === "win32"
    ? [{ list: listWindowsPrinters, send: sendToWindows }]
    : [
        { list: listCupsPrinters, send: sendToCups },
        { list: listUsbPrinters, send: sendToUsb },
      ];

/** The printers of this computer, and `addresses`, which are known only by their place in the network. */
export async function listPrinters(addresses: readonly Printer[]): Promise<readonly Printer[]> {
  const lists = await Promise.all(kinds.map((kind) => kind.list()));
  return [...lists.flat(), ...addresses];
}

export async function sendToPrinter(
  id: unknown,
  bytes: unknown,
  addresses: readonly Printer[],
): Promise<void> {
  const data = Uint8Array.from(bytes as number[]);
  const address = addresses.find((listed) => listed.id === id)?.id ?? privateAddress(id);
  if (address) return sendToNetwork(address, data);
  for (const kind of kinds) {
    const printer = (await kind.list()).find((listed) => listed.id === id);
    if (printer) return kind.send(printer.id, data);
  }
  throw new Error("Esa impresora ya no está en esta computadora. Elige otra en los ajustes.");
}
