import { copyFileSync, existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { isDeepStrictEqual } from "node:util";
import { writeWhole } from "./files";
import type { Printer } from "./printers/printer";

/** What the program remembers from one start to the next. */
export interface TillSettings {
  /** The shop's server. */
  readonly server?: string;
  /** A server whose program was started here, and to which somebody didn't want to move the till. */
  readonly declinedServer?: string;
  /** The browser in whose profile the shop's records lie. */
  readonly browser?: string;
  /** Printers with an address in the network that the computer itself doesn't list. */
  readonly printers?: readonly Printer[];
}

const pathIn = (folder: string) => join(folder, "ajustes.json");

export function readTillSettings(folder: string): TillSettings {
  const path = pathIn(folder);
  return existsSync(path) ? parseSettings(readFileSync(path, "utf8")).settings : {};
}

export function rememberSettings(folder: string, changes: TillSettings): void {
  const path = pathIn(folder);
  const known = existsSync(path) ? parseSettings(readFileSync(path, "utf8")) : undefined;
  const next = { ...known?.settings, ...changes };
  if (known && isDeepStrictEqual(next, known.settings)) return;
  // Somebody may still find in it what was lost: printers are written by hand.
  if (known && !known.isWhole) copyFileSync(path, `${path}.dañado`);
  writeWhole(path, JSON.stringify(next));
}

/** What can be understood of the file: a shop sells on without the rest. */
export function parseSettings(text: string): { settings: TillSettings; isWhole: boolean } {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return { settings: {}, isWhole: false };
  }
  const { server, declinedServer, browser, printers } = (value ?? {}) as Record<string, unknown>;
  const settings: TillSettings = {
    ...(isServer(server) && { server }),
    ...(isServer(declinedServer) && { declinedServer }),
    ...(typeof browser === "string" && { browser }),
    ...(Array.isArray(printers) && { printers: printers.filter(isPrinter) }),
  };
  return { settings, isWhole: isDeepStrictEqual(value, settings) };
}

function isServer(value: unknown): value is string {
  try {
    return serverOrigin(String(value)) !== "";
  } catch {
    return false;
  }
}

function isPrinter(value: unknown): value is Printer {
  const { id, name } = (value ?? {}) as Record<string, unknown>;
  return typeof id === "string" && typeof name === "string";
}

/** The origin of a server that the till may speak to: cashiers' passwords must not cross a network in the clear. */
export function serverOrigin(address: string): string {
  if (!URL.canParse(address)) throw new Error(`«${address}» no es la dirección de un servidor.`);
  const { protocol, hostname, origin } = new URL(address);
  const isThisComputer = /^(127\.\d+\.\d+\.\d+|localhost|.+\.localhost|\[::1\])$/.test(hostname);
  if (protocol === "https:" || (protocol === "http:" && isThisComputer)) return origin;
  throw new Error(
    `${address} no cifra lo que se le envía, y las contraseñas irían a la vista. El servidor necesita una dirección que empiece con https://`,
  );
}
