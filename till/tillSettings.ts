import { readFileSync } from "node:fs";
import { join } from "node:path";
import { writeWhole } from "./files";
import type { Printer } from "./printers/printer";

/** What the program remembers from one start to the next. */
export interface TillSettings {
  /** The shop's server. */
  readonly server?: string;
  /** The browser in whose profile the shop's records lie. */
  readonly browser?: string;
  /** Printers with an address in the network that the computer itself doesn't list. */
  readonly printers?: readonly Printer[];
}

const pathIn = (folder: string) => join(folder, "ajustes.json");

export function readTillSettings(folder: string): TillSettings {
  try {
    return JSON.parse(readFileSync(pathIn(folder), "utf8"));
  } catch {
    return {};
  }
}

export function rememberSettings(folder: string, changes: TillSettings): void {
  const known = readTillSettings(folder);
  const next = JSON.stringify({ ...known, ...changes });
  if (next !== JSON.stringify(known)) writeWhole(pathIn(folder), next);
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
