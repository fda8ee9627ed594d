import { setTimeout as wait } from "node:timers/promises";
import { loadNativeCalls } from "../nativeCalls";
import { type Printer, printerSilent } from "./printer";

// The spooler of Windows, which programs reach only through its library.

type Spooler = NonNullable<ReturnType<typeof loadSpooler>>;
let spooler: Spooler | undefined;

function loadSpooler() {
  const native = loadNativeCalls();
  if (!native) return undefined; // it runs from the project
  const library = native.load("winspool.drv");
  const call = (name: string, ...args: unknown[]) => library.func("__stdcall", name, "int", args);
  const handle = "void *";
  const document = native.struct("DOC_INFO_1W", { name: "str16", output: "str16", type: "str16" });
  const printer = native.struct("PRINTER_INFO_4W", {
    name: "str16",
    server: "str16",
    attributes: "uint32",
  });
  const count = native.out("uint32 *");
  return {
    readNames: (buffer: Buffer, length: number) =>
      (native.decode(buffer, native.array(printer, length)) as { name: string }[]).map(
        ({ name }) => name,
      ),
    enumerate: call("EnumPrintersW", "uint32", "str16", "uint32", handle, "uint32", count, count),
    open: call("OpenPrinterW", "str16", native.out("void **"), handle),
    start: call("StartDocPrinterW", handle, "uint32", native.pointer(document)),
    write: call("WritePrinter", handle, handle, "uint32", count),
    end: call("EndDocPrinter", handle),
    readJob: call("GetJobW", handle, "uint32", "uint32", handle, "uint32", count),
    changeJob: call("SetJobW", handle, "uint32", "uint32", handle, "uint32"),
    close: call("ClosePrinter", handle),
  };
}

const prefix = "windows:";

export async function listWindowsPrinters(): Promise<readonly Printer[]> {
  spooler ??= loadSpooler();
  if (!spooler) return [];
  const localAndConnected = 2 | 4;
  const [size, count] = [[0], [0]];
  spooler.enumerate(localAndConnected, null, 4, null, 0, size, count);
  const buffer = Buffer.alloc(size[0] || 1);
  spooler.enumerate(localAndConnected, null, 4, buffer, buffer.length, size, count);
  const names = count[0] ? spooler.readNames(buffer, count[0]) : [];
  return names.map((name) => ({ id: prefix + name, name, connection: "system" }));
}

/**
 * The spooler takes everything and tries for days. So a job counts only when it has left the queue, and one that doesn't
 * is deleted: a printer that was off would open the cash drawer an hour later.
 */
export async function sendToWindows(
  id: string,
  data: Uint8Array,
  patienceMs = 8000,
): Promise<void> {
  if (!spooler) throw new Error(printerSilent); // it listed none
  const opened: unknown[] = [null];
  if (!spooler.open(id.slice(prefix.length), opened, null)) throw new Error(printerSilent);
  const [printer] = opened;
  try {
    const job = spooler.start(printer, 1, { name: "Zelto", output: null, type: "RAW" });
    if (!job) throw new Error(printerSilent);
    const written = [0];
    // Where the spooler is told to print directly, this waits for the printer.
    const { write } = spooler;
    await new Promise((done) => {
      write.async(printer, Buffer.from(data), data.length, written, done);
    });
    spooler.end(printer);
    const isTaken = written[0] === data.length;
    const giveUpAt = Date.now() + patienceMs;
    while (isTaken && isWaiting(spooler, printer, job)) {
      if (Date.now() > giveUpAt) break;
      await wait(200);
    }
    if (isTaken && !isWaiting(spooler, printer, job)) return;
    const deleteIt = 5;
    spooler.changeJob(printer, job, 0, null, deleteIt);
    throw new Error(printerSilent);
  } finally {
    spooler.close(printer);
  }
}

/** A queue that keeps its printed documents marks them. */
function isWaiting({ readJob }: Spooler, printer: unknown, job: number): boolean {
  const size = [0];
  readJob(printer, job, 1, null, 0, size);
  if (!size[0]) return false;
  const buffer = Buffer.alloc(size[0]);
  const isThere = readJob(printer, job, 1, buffer, buffer.length, size);
  const printedOrComplete = 0x80 | 0x1000;
  const statusAt = 56; // in JOB_INFO_1W, with 64-bit addresses
  return Boolean(isThere) && (buffer.readUInt32LE(statusAt) & printedOrComplete) === 0;
}
