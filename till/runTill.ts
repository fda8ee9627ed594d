import { createServer, type Server } from "node:http";
import tls from "node:tls";
import { getRequestListener } from "@hono/node-server";
import { Updates } from "./application/updates";
import { Versions } from "./application/versions";
import { computerCommands } from "./computerCommands";
import { packedApplication, packedServer } from "./packedFiles";
import { bringOpenTillToFront } from "./secondStart";
import { makeKey, readIdentity } from "./tillFolder";
import { tillPages } from "./tillPages";
import { readTillSettings, rememberSettings, serverOrigin } from "./tillSettings";
import { type BrowserWindow, openBrowserWindow } from "./window/browserWindow";
import { findBrowser } from "./window/findBrowser";
import { Presence } from "./window/presence";

/** The browser keeps the shop's records under this address. At another one the shop would look empty. */
const port = Number(process.env.TILL_PORT ?? 4480); // only tests choose

/** Runs until the till's window is closed. */
export async function runTill(folder: string): Promise<void> {
  const origin = `http://127.0.0.1:${port}`;
  const http = await claimPort();
  if (!http) return bringOpenTillToFront(folder, origin);

  const key = makeKey(folder);
  const identity = readIdentity(folder);
  const server = chooseServer(folder);
  const versions = new Versions(folder);
  versions.removeOld();
  if (!versions.current()) await versions.take(packedApplication());
  trustSystemCertificates();
  const updates = new Updates(versions, server);
  const browser = findBrowser(process.env.TILL_BROWSER ?? readTillSettings(folder).browser);
  rememberSettings(folder, { server, browser: browser.name });

  const presence = new Presence();
  const open = () => openBrowserWindow({ program: browser.program, folder, origin, key });
  let window: BrowserWindow | undefined;
  const pages = tillPages({
    origin,
    key,
    server,
    applicationFolder: () => versions.current() ?? "",
    presence,
    commands: {
      device_identity: () => identity,
      ...computerCommands(() => readTillSettings(folder).printers ?? []),
      update_check: () => updates.check(),
      update_install: () => updates.install(),
      /** From a second start. A browser that goes on without its window gets a new one. */
      bring_to_front: () => {
        if (!window?.bringToFront() && !presence.isAnybodyThere()) window = open();
        return true;
      },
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

/** The server named at this start, by the program's own file, or at an earlier start. */
function chooseServer(folder: string): string {
  const at = process.argv.indexOf("--server");
  const named = at > 0 ? process.argv[at + 1] : packedServer();
  const address = named ?? readTillSettings(folder).server;
  if (address) return serverOrigin(address);
  throw new Error(
    "Falta la dirección del servidor de la tienda. Descarga Zelto otra vez desde la página /descargar de tu servidor, o ábrelo con --server https://…",
  );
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
