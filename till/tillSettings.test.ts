/*
 * Checks which servers a till may speak to, which one it chooses, and what it saves from a damaged
 * settings file. Only the settings table touches the disk, with a new folder for each row.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { chooseServer } from "./serverChoice";
import {
  readTillSettings,
  rememberSettings,
  serverOrigin,
  type TillSettings,
} from "./tillSettings";

// The second column is part of the origin or of the error's message. `localhost.malo.pe` only
// begins like this computer's name, so plain http is refused.
test.each([
  ["https://caja.tienda.pe/descargar", "https://caja.tienda.pe"],
  ["http://127.0.0.1:4400", "http://127.0.0.1:4400"],
  ["http://caja.localhost:4400/", "http://caja.localhost:4400"],
  ["http://192.168.1.10:4400", "no cifra"],
  ["http://localhost.malo.pe", "no cifra"],
  ["ftp://tienda.pe", "no cifra"],
  ["tienda", "no es la dirección"],
])("a till of the server %s: %s", (address, expected) => {
  const answer = () => {
    try {
      return serverOrigin(address);
    } catch (error) {
      return (error as Error).message;
    }
  };
  expect(answer()).toContain(expected);
});

const printer = { id: "tcp:192.168.1.50:9100", name: "Cocina", connection: "system" } as const;

// JSON that is cut off loses even the server before the cut. In JSON that parses, each field is
// judged alone: 5 is no address and `{}` no list, but the browser stays.
test.each<[string, TillSettings]>([
  ['{"server":"https://tienda.pe","browser":"chro', {}],
  ["null", {}],
  ['{"server":5,"browser":"edge","printers":{}}', { browser: "edge" }],
  [`{"printers":[null,${JSON.stringify(printer)}]}`, { printers: [printer] }],
])(
  "of the damaged settings %s the till takes what it understands, and keeps the rest",
  (text, known) => {
    const folder = mkdtempSync(join(tmpdir(), "zelto-settings-"));
    writeFileSync(join(folder, "ajustes.json"), text);
    expect(readTillSettings(folder)).toEqual(known);

    // Adds a server that no row had, so the file is written anew, after a copy of the damaged
    // text. `null` parses but differs from `{}`, so it gets a copy too.
    rememberSettings(folder, { server: "https://tienda.pe" });
    expect(readTillSettings(folder)).toEqual({ ...known, server: "https://tienda.pe" });
    expect(readFileSync(join(folder, "ajustes.json.dañado"), "utf8")).toBe(text);
    rmSync(folder, { recursive: true });
  },
);

const [a, b] = ["https://a.pe", "https://b.pe"];
// The columns after the name are the typed server, the program's and the settings. With b typed,
// the program's a differs from the choice but isn't offered.
test.each<[string, string | undefined, string | undefined, TillSettings, object]>([
  ["the first start takes the program's", undefined, b, {}, { server: b }],
  ["another server's program asks", undefined, b, { server: a }, { server: a, offered: b }],
  ["a no holds", undefined, b, { server: a, declinedServer: b }, { server: a }],
  ["the same server's program", undefined, a, { server: a }, { server: a }],
  ["a typed one counts", b, a, { server: a }, { server: b }],
  ["from the project", undefined, undefined, { server: a }, { server: a }],
])("the till's server: %s", (_case, typed, packed, settings, expected) => {
  expect(chooseServer(typed, packed, settings)).toEqual(expected);
});
