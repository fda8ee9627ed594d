import { execFile } from "node:child_process";
import { setTimeout as wait } from "node:timers/promises";
import { promisify } from "node:util";
import { type Printer, printerSilent } from "./printer";

// The spooler of Linux, through its own programs.

const prefix = "cups:";

export async function listCupsPrinters(): Promise<readonly Printer[]> {
  const answer = await run("lpstat", ["-v"]).catch(() => ""); // no spooler, or no printer
  return [...answer.matchAll(/^device for ([^:]+): (\w+)/gm)].map(([, name = "", way]) => ({
    id: prefix + name,
    name: name.replaceAll("_", " "),
    connection: way === "usb" || way === "serial" || way === "bluetooth" ? way : "system",
  }));
}

/**
 * The spooler takes everything and tries for days. So a job counts only when it has left the queue, and one that doesn't
 * is cancelled: a printer that was off would open the cash drawer an hour later.
 */
export async function sendToCups(id: string, data: Uint8Array, patienceMs = 8000): Promise<void> {
  const queue = id.slice(prefix.length);
  const answer = await run("lp", ["-d", queue, "-o", "raw", "-t", "Zelto"], data).catch(() => "");
  const job = /request id is (\S+)/.exec(answer)?.[1];
  if (!job) throw new Error("Esta computadora no aceptó la impresión. Revisa la impresora.");

  const giveUpAt = Date.now() + patienceMs;
  while (await isWaiting(queue, job)) {
    if (Date.now() > giveUpAt) {
      await run("cancel", [job]).catch(() => {}); // it was printed just now
      break;
    }
    await wait(200);
  }
  if (await wasLost(queue, job)) throw new Error(printerSilent);
}

const isWaiting = async (queue: string, job: string): Promise<boolean> =>
  (await run("lpstat", ["-W", "not-completed", "-o", queue])).includes(`${job} `);

/** The spooler remembers how a job ended. Where it keeps no history, one that left the queue was printed. */
async function wasLost(queue: string, job: string): Promise<boolean> {
  const ended = await run("lpstat", ["-l", "-W", "completed", "-o", queue]);
  const entry = ended.split(/^(?=\S)/m).find((text) => text.startsWith(`${job} `));
  return entry !== undefined && /job-(canceled|aborted)/.test(entry);
}

const execute = promisify(execFile);

/** In English, whatever the computer speaks. */
async function run(program: string, args: readonly string[], input?: Uint8Array): Promise<string> {
  const running = execute(program, args, { env: { ...process.env, LC_ALL: "C" } });
  running.child.stdin?.on("error", () => {}); // it ended without reading everything
  running.child.stdin?.end(input);
  return (await running).stdout;
}
