/*
 * Checks the bytes for ticket printers, once literally and otherwise through a reader that turns
 * them back into lines, codes and paper or drawer actions. Each call encodes a single block,
 * framed by the start commands and the closing feed and cut.
 */
import { expect, test } from "vitest";
import { readTicket, textOnPaper } from "../../../testing/receipts/escPosReader";
import type { PrintBlock } from "../tickets/printBlockRules";
import { type EscPosOptions, encodeEscPos } from "./escPosRules";
import { type CodepageId, profileFor } from "./printerProfileRules";

const encode = (block: PrintBlock, options: Partial<EscPosOptions> = {}) =>
  encodeEscPos([block], {
    profile: profileFor("generic"),
    paper: 80,
    codepage: "cp850",
    ...options,
  });

test("the bytes of a word", () => {
  // By row: reset and character table; alignment, weight and size; the word and its line feed; the
  // same three settings put back in reverse order; four lines of feed and a full cut.
  expect([...encode({ kind: "text", text: "Hola" })]).toEqual(
    [
      [27, 64, 27, 116, 2],
      [27, 97, 0, 27, 69, 0, 29, 33, 0],
      [72, 111, 108, 97, 10],
      [29, 33, 0, 27, 69, 0, 27, 97, 0],
      [27, 100, 4, 29, 86, 65, 0],
    ].flat(),
  );
});

test.each<[CodepageId, string]>([
  ["cp437", "áéíóúñÑ üÜ É ¿¡° AIOU o c ?"],
  ["cp850", "áéíóúñÑ üÜ É ¿¡° ÁÍÓÚ o c ?"],
  ["cp858", "áéíóúñÑ üÜ É ¿¡° ÁÍÓÚ o c €"],
])("letters on %s", (codepage, printed) => {
  // The table has no "ö" or "ç", so they lose their marks and print as "o" and "c". The euro sign
  // has no plain form and becomes "?" except on cp858.
  const text = "áéíóúñÑ üÜ É ¿¡° ÁÍÓÚ ö ç €";
  // NFD splits each accented letter into two characters; they must be joined again before encoding
  // to give the same print.
  for (const spelling of [text, text.normalize("NFD")]) {
    const bytes = encode({ kind: "text", text: spelling }, { codepage });
    expect(textOnPaper(readTicket(bytes, 48))).toBe(printed);
  }
});

test("a product's name can't give the printer orders", () => {
  // After "Pan" come the very characters of a drawer command: ESC, p, 0, 25 and 250. The control
  // characters become "?", while 250 is the letter "ú" and prints as such. The emoji counts as one
  // character, so it gives one "?".
  const openDrawer = "Pan\u001bp\u0000\u0019\u00fa 🍞";
  const text = encode({ kind: "text", text: openDrawer });
  const columns = encode({ kind: "columns", left: openDrawer, right: "\u0007\t1" });
  for (const bytes of [text, columns]) {
    const { lines, actions } = readTicket(bytes, 48);
    expect(lines[0]?.text).toMatch(/^Pan\?p\?\?ú \?/);
    expect(actions).toEqual(["avanza 4", "corte total"]);
  }
});

test("a title in large letters has half the room", () => {
  // Double width leaves 48 / 2 = 24 characters. The first line uses 23, so "Porres" no longer
  // fits.
  const title = { kind: "text", text: "Panadería San Martín de Porres", size: 2 } as const;
  expect(readTicket(encode(title), 48).lines).toMatchObject([
    { text: "Panadería San Martín de", width: 2, height: 2 },
    { text: "Porres", width: 2, height: 2 },
  ]);
  // Tall letters double the height alone, so the line keeps its full 48 characters.
  const tall = encode({ kind: "text", text: "Mesa 4", tall: true, bold: true });
  expect(readTicket(tall, 48).lines).toMatchObject([{ width: 1, height: 2, bold: true }]);
});

test("a long code is printed whole; what no printer takes is refused", () => {
  // 4 * 1772 = 7088 characters, one below the limit. The command's length is then 7091, sent as a
  // low byte of 179 and a high byte of 27.
  const data = "A~|1".repeat(1772);
  expect(readTicket(encode({ kind: "qr", data }), 48).codes).toEqual([data]);
  expect(() => encode({ kind: "qr", data: "ñ" })).toThrow("El QR solo admite texto ASCII");
  expect(() => encode({ kind: "qr", data: "" })).toThrow("Datos del QR fuera de rango");
  expect(() => encode({ kind: "qr", data: "1".repeat(7090) })).toThrow("fuera de rango");
  // NaN passes through the clamping unchanged, so the byte check is what stops it.
  expect(() => encode({ kind: "feed", lines: Number.NaN })).toThrow("Byte ESC/POS invalido: NaN");
});

test("feeds, cuts and opens the drawer, in this order", () => {
  const feed = (lines: number) => readTicket(encode({ kind: "feed", lines }), 48).actions[0];
  // The block's own feed is the first action; the one before the cut comes after it.
  expect([300, -2, 2.7].map(feed)).toEqual(["avanza 255", "avanza 0", "avanza 2"]);

  const line = { kind: "separator" } as const;
  const epson = encode(line, { profile: profileFor("epson"), openDrawer: true });
  expect(readTicket(epson, 48).actions).toEqual(["avanza 3", "corte parcial", "cajón 0 25 250"]);
  // Without a cut, the feed that precedes it is left out as well.
  expect(readTicket(encode(line, { cut: false }), 48).actions).toEqual([]);
});
