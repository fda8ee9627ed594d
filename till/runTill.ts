import { createServer, type Server } from "node:http";
import { join } from "node:path";
import tls from "node:tls";
import { getRequestListener } from "@hono/node-server";
import { Updates } from "./application/updates";
import { Versions } from "./application/versions";
import { computerCommands } from "./computerCommands";
import { packedApplication, packedServer } from "./packedFiles";
import { makeRoom } from "./room";
import { bringOpenTillToFront } from "./secondStart";
import { chooseServer, serverQuestion } from "./serverChoice";
import { makeIdentity, makeKey, randomToken, readIdentity } from "./tillFolder";
import { tillPages } from "./tillPages";
import { readTillSettings, rememberSettings } from "./tillSettings";
import { browserOf, prepareProfile } from "./window/browserProfile";
import { type BrowserWindow, openBrowserWindow } from "./window/browserWindow";
import { findBrowser } from "./window/findBrowser";
import { Presence } from "./window/presence";

/** The browser keeps the shop's records under this address. At another one the shop would look empty. */
const port = Number(process.env.TILL_PORT ?? 4480); // only tests choose
const origin = `http://127.0.0.1:${port}`;

/** Runs until the till's window is closed. */
export async function runTill(folder: string): Promise<void> {
  const http = await claimPort();
  if (!http) return bringOpenTillToFront(folder, origin);
  try {
    await openTill(folder, http);
  } finally {
    // While a message says why it ended, somebody may start it again.
    http.close();
    http.closeAllConnections();
  }
}

async function openTill(folder: string, http: Server): Promise<void> {
  const isFull = makeRoom(folder);
  const key = makeKey(folder);
  let identity = readIdentity(folder);
  /** Tells the server this start from that of a copy of the folder. */
  let startNumber = randomToken();
  const settings = readTillSettings(folder);
  let { server, offered } = chooseServer(typedServer(), packedServer(), settings);
  const profile = join(folder, "navegador");
  const browser = findBrowser(process.env.TILL_BROWSER ?? browserOf(profile) ?? settings.browser);
  rememberSettings(folder, { server, browser: browser.name });

  const versions = new Versions(folder);
  if (isFull) versions.removeUnfinished();
  const hadPage = await versions.start(packedApplication());
  versions.removeOld();
  prepareProfile(profile, { origin, browser: browser.name, hadPage });
  trustSystemCertificates();
  const updates = new Updates(versions, () => server);

  const presence = new Presence();
  const open = () => openBrowserWindow({ program: browser.program, profile, folder, origin, key });
  let window: BrowserWindow | undefined;
  const pages = tillPages({
    origin,
    key,
    server: () => server,
    question: () => offered && serverQuestion(server, offered),
    applicationFolder: () => versions.current() ?? "",
    presence,
    commands: {
      device_identity: () => {
        versions.confirm();
        return identity;
      },
      device_start: ({ isNew }) => {
        if (isNew) startNumber = randomToken();
        return startNumber;
      },
      device_renew: () => {
        identity = makeIdentity(folder);
      },
      ...computerCommands(() => readTillSettings(folder).printers ?? []),
      update_check: () => updates.check(),
      update_install: () => updates.install(),
      choose_server: ({ accepts }) => {
        if (!offered) return;
        const change = accepts === true ? { server: offered } : { declinedServer: offered };
        server = change.server ?? server;
        offered = undefined;
        rememberSettings(folder, change);
      },
    },
    /** A browser that goes on without its window gets a new one. */
    bringToFront: () => {
      if (!window?.bringToFront() && !presence.isAnybodyThere()) window = open();
    },
  });
  http.on("request", getRequestListener(pages.fetch));
  for (const signal of ["SIGINT", "SIGTERM"]) {
    process.once(signal, () => {
      window?.close();
      setTimeout(() => process.exit(0), 3000);
    });
  }

  window ??= open();
  // A second start may open another one. And a browser may start itself anew and end its first process: the till goes on
  // while its page is there.
  for (let closed: BrowserWindow | undefined; closed !== window; ) {
    closed = window;
    await closed.closed;
    await presence.nobodyLeft();
  }
  if (!presence.hasSeenAnybody) {
    throw new Error(
      `El navegador (${browser.program}) se cerró sin mostrar Zelto. Reinicia la computadora y vuelve a abrirlo.`,
    );
  }
}

/** Null when another program has the port. Two tills can't start at once: only one gets it. */
function claimPort(): Promise<Server | null> {
  const server = createServer();
  // A connection that closes just when the page asks would read as a program that doesn't answer.
  server.keepAliveTimeout = 65_000;
  return new Promise((resolve, reject) => {
    server.once("error", (error: NodeJS.ErrnoException) =>
      // Windows also keeps whole ranges for itself.
      ["EADDRINUSE", "EACCES"].includes(error.code ?? "") ? resolve(null) : reject(error),
    );
    server.listen(port, "127.0.0.1", () => resolve(server));
  });
}

function typedServer(): string | undefined {
  const at = process.argv.indexOf("--server");
  return at > 0 ? process.argv[at + 1] : undefined;
}

/** An antivirus that reads along signs with a certificate that only the system knows. */
function trustSystemCertificates(): void {
  const { getCACertificates, setDefaultCACertificates } = tls as {
    getCACertificates?: (from: string) => string[];
    setDefaultCACertificates?: (certificates: string[]) => void;
  };
  if (!getCACertificates || !setDefaultCACertificates) return; // an older Node, from the project
  setDefaultCACertificates([...getCACertificates("default"), ...getCACertificates("system")]);
}
