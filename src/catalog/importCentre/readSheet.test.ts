import { beforeAll, expect, test } from "vitest";
import { type ZipPart, zipParts, zipStored } from "#documents/zipArchive";
import { ensureWorkbookTools, writeWorkbook } from "../../../testing/workbooks/workbookTools";
import { readSheet, readXlsxSheet } from "./readSheet";

beforeAll(ensureWorkbookTools);

const readXlsxRows = async (file: Uint8Array<ArrayBuffer>) => (await readXlsxSheet(file)).rows;

const invalid = "El archivo no es un Excel valido. Guardalo de nuevo como .xlsx.";

const sheet = (cells: string): ZipPart => ({
  name: "xl/worksheets/sheet1.xml",
  content: `<worksheet><cols><col min="1"/></cols><sheetData>${cells}</sheetData></worksheet>`,
});

test("reads what another program wrote, numbers as numbers and codes with all their digits", async () => {
  const file = writeWorkbook([
    ["Código", "Nombre", "Stock"],
    [7750201001010, 'Tubo 1/2" & <codo>', 2.345],
    [],
    ["0012", "Azúcar", null],
  ]);
  expect(await readXlsxRows(file)).toEqual([
    { number: 1, cells: ["Código", "Nombre", "Stock"] },
    { number: 2, cells: [7750201001010, 'Tubo 1/2" & <codo>', 2.345] },
    { number: 4, cells: ["0012", "Azúcar"] },
  ]);
});

test.each<[string, string, unknown]>([
  ["a code in exponent form", '<c r="A1"><v>7.75020100101E+12</v></c>', 7750201001010],
  [
    "more digits than a number holds",
    '<c r="A1"><v>123456789012345678</v></c>',
    "123456789012345678",
  ],
  ["a decimal with zeros behind it", '<c r="A1"><v>2.100</v></c>', 2.1],
  ["zeros in front", '<c r="A1"><v>0075</v></c>', "0075"],
  [
    "what a formula gave",
    '<c r="A1" t="str"><f>A2</f><v>Pan &amp;lt; &#233;</v></c>',
    "Pan &lt; é",
  ],
  [
    "a text of several runs",
    '<c r="A1" t="inlineStr"><is><r><rPr/><t>Pan </t></r><r><t>yema</t></r><rPh><t>x</t></rPh></is></c>',
    "Pan yema",
  ],
])("understands %s", async (_case, cell, value) => {
  expect(await readXlsxRows(zipStored([sheet(cell)]))).toEqual([{ number: 1, cells: [value] }]);
});

test("reads names that come with a prefix", async () => {
  const content =
    '<x:worksheet xmlns:x="x"><x:row><x:c r="A1"><x:v>7</x:v></x:c></x:row></x:worksheet>';
  const file = zipStored([{ name: "xl/worksheets/sheet1.xml", content }]);
  expect(await readXlsxRows(file)).toEqual([{ number: 1, cells: [7] }]);
});

test("passes over errors, other sheets, and cells that no sheet has", async () => {
  const cells = `<c r="A1" t="e"><v>#REF!</v></c><c r="B1"/><c><v>1</v></c><c r="C1"><v>3</v></c>
    <c r="A1048577"><v>1</v></c><c r="A99999999999"><v>1</v></c><c r="XFE1"><v>1</v></c><c r="ZZZZZZ1"><v>1</v></c>`;
  const parts: ZipPart[] = [
    {
      name: "xl/workbook.xml",
      content: '<sheets><sheet name="b" r:id="r2"/><sheet r:id="r1"/></sheets>',
    },
    {
      name: "xl/_rels/workbook.xml.rels",
      content:
        '<Relationship Id="r1" Target="worksheets/sheet1.xml"/><Relationship Target="/xl/worksheets/sheet9.xml" Id="r2"/>',
    },
    sheet('<c r="A1"><v>1</v></c>'),
    { ...sheet(cells), name: "xl/worksheets/sheet9.xml" },
  ];
  const [row, ...others] = await readXlsxRows(await zipParts(parts));
  expect([row?.cells[2], row?.cells.length, others]).toEqual([3, 3, []]);
});

test.each<[string, () => Promise<Uint8Array<ArrayBuffer>> | Uint8Array<ArrayBuffer>, string]>([
  [
    "a renamed picture",
    () => new Uint8Array([0xff, 0xd8, 0xff, 0xe0, ...Array(40).fill(7)]),
    invalid,
  ],
  ["nothing", () => new Uint8Array(), invalid],
  ["an archive without a sheet", () => zipStored([{ name: "a.txt", content: "a" }]), invalid],
  ["thousands of parts", () => zipStored(Array(2001).fill(sheet(""))), invalid],
  [
    "damaged data",
    async () => (await zipParts([sheet('<c r="A1"><v>1</v></c>'.repeat(99))])).fill(7, 60, 90),
    invalid,
  ],
  [
    "a sheet that fills the memory once unpacked",
    () => zipParts([sheet(" ".repeat(21 * 1024 * 1024))]),
    "El archivo descomprimido es demasiado grande.",
  ],
])("refuses %s", async (_case, build, message) => {
  await expect(readXlsxRows(await build())).rejects.toThrow(message);
});

test.each<[string, string]>([
  ["cells that never end", '<c r="A1">'.repeat(2_000_000)],
  [
    "one cell far out in many rows",
    Array.from({ length: 300_000 }, (_, i) => `<c r="XFD${i + 1}"><v>1</v></c>`).join(""),
  ],
  ["hints that never end", `<c r="A1" t="inlineStr">${"<rPh ".repeat(3_000_000)}</c>`],
])("%s don't take the till down", async (_case, cells) => {
  const started = process.cpuUsage(); // a busy machine is slow, not wrong
  await readXlsxRows(await zipParts([sheet(cells)]));
  expect(process.cpuUsage(started).user / 1000).toBeLessThan(20_000);
});

const utf16 = (text: string) =>
  new Uint8Array(new Uint16Array([...`\ufeff${text}`].map((c) => c.charCodeAt(0))).buffer);

test.each<[string, BlobPart, unknown[]]>([
  [
    "a Spanish Excel",
    new Uint8Array([65, 122, 0xfa, 99, 97, 114, 59, 49, 44, 53]),
    ["Azúcar", "1,5"],
  ],
  ["Excel's Unicode text", utf16("Azúcar\t1,5"), ["Azúcar", "1,5"]],
  ["everybody else", "\ufeffAzúcar,1.5", ["Azúcar", "1.5"]],
])("reads a text file of %s", async (_case, content, cells) => {
  const { rows } = await readSheet(new File([content], "lista.csv"));
  expect(rows).toEqual([{ number: 1, cells }]);
});

test("a picture that calls itself a list is none", async () => {
  const picture = new Uint8Array([0xff, 0xd8, 0xff, 0xe0, 0, 16, 74, 70, 73, 70, 0, 10, 13, 9]);
  await expect(readSheet(new File([picture], "foto.csv"))).rejects.toThrow("no es una lista");
});
