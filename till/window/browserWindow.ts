import { spawn } from "node:child_process";
import { join } from "node:path";
import type { Readable, Writable } from "node:stream";
import { pathToFileURL } from "node:url";
import { writeWhole } from "../files";

interface WindowOptions {
  readonly program: string;
  readonly profile: string;
  readonly folder: string;
  readonly origin: string;
  readonly key: string;
}

export type BrowserWindow = ReturnType<typeof openBrowserWindow>;

/** Opens the till in a window of its own, in a browser with a profile of its own. The browser ends with this program. */
export function openBrowserWindow({ program, profile, folder, origin, key }: WindowOptions) {
  // The key travels in a file: what stands on the command line, every user of the computer can read.
  const page = join(folder, "abrir.html");
  writeWhole(
    page,
    `<!doctype html><meta charset="utf-8"><title>Zelto</title><script>location.replace(${JSON.stringify(`${origin}/#llave=${key}`)})</script>`,
  );
  const browser = spawn(
    program,
    [
      `--user-data-dir=${profile}`,
      `--app=${pathToFileURL(page)}`,
      "--remote-debugging-pipe",
      "--start-maximized",
      "--no-first-run",
      "--no-default-browser-check",
      "--hide-crash-restore-bubble",
      // It would write the page's localStorage only once a minute, and a till that was just let in be a new one again after a
      // power cut.
      "--enable-aggressive-domstorage-flushing",
      // A till whose window lies behind others still prints what waiters send.
      "--disable-background-timer-throttling",
      ...(process.getuid?.() === 0 ? ["--no-sandbox"] : []),
      ...(process.env.TILL_BROWSER_ARGUMENTS ?? "").split(" ").filter(Boolean),
    ],
    { stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"] },
  );
  const pages = followPages(browser.stdio[3] as Writable, browser.stdio[4] as Readable);
  return {
    ...pages,
    /** Fails when the browser didn't even start. */
    closed: new Promise<void>((resolve, reject) => {
      browser.once("exit", () => resolve());
      browser.once("error", reject);
    }),
  };
}

/** Speaks with the browser through its pipe. One that doesn't answer only can't be brought to the front. */
function followPages(commands: Writable, answers: Readable) {
  const sessions = new Set<string>();
  let isOpening = true;
  let count = 0;
  const send = (method: string, params = {}, sessionId?: string) =>
    commands.write(`${JSON.stringify({ id: ++count, method, params, sessionId })}\0`);

  for (const stream of [commands, answers]) stream.on("error", () => {}); // the browser has ended
  answers.once("close", () => {
    isOpening = false;
    sessions.clear();
  });
  let rest = "";
  answers.setEncoding("utf8").on("data", (text: string) => {
    const messages = (rest + text).split("\0");
    rest = messages.pop() ?? "";
    for (const message of messages) {
      const { method, params } = JSON.parse(message);
      if (method === "Target.attachedToTarget" && params.targetInfo.type === "page") {
        sessions.add(params.sessionId);
        isOpening = false;
      }
      if (method === "Target.detachedFromTarget") sessions.delete(params.sessionId);
    }
  });
  send("Target.setAutoAttach", {
    autoAttach: true,
    waitForDebuggerOnStart: false,
    flatten: true,
  });

  return {
    /** False when the window has been closed. */
    bringToFront(): boolean {
      const [page] = sessions;
      if (page) send("Page.bringToFront", {}, page);
      return page !== undefined || isOpening;
    },
    /** Lets the browser write what it has, and end. */
    close: () => send("Browser.close"),
  };
}
