import { layoutColumns, type PrintBlock, wrapTicketText } from "../tickets/printBlockRules";
import type { CodepageId, PaperWidth, PrinterProfile } from "./printerProfileRules";

// ESC/POS, the language of ticket printers: text in the chosen table of characters, between commands.

const esc = 27;
const gs = 29;
const lineFeed = 10;

const initialise = [esc, 64];
const codeTable = (number: number) => [esc, 116, byte(number)];
const feed = (lines: number) => [esc, 100, byte(lines)];
const align = { left: [esc, 97, 0], center: [esc, 97, 1], right: [esc, 97, 2] };
const emphasis = (on = false) => [esc, 69, on ? 1 : 0];
const letterSize = (width: number, height: number) => [gs, 33, 16 * (width - 1) + (height - 1)];
const cuts = { partial: [gs, 86, 66, 0], full: [gs, 86, 65, 0] };

export interface EscPosOptions {
  readonly profile: PrinterProfile;
  readonly paper: PaperWidth;
  readonly codepage: CodepageId;
  /** Cuts the paper after the ticket unless it is false. */
  readonly cut?: boolean;
  readonly openDrawer?: boolean;
}

/** What a printer needs to print the blocks. Fails, before anything is sent, on what no printer takes. */
export function encodeEscPos(blocks: readonly PrintBlock[], options: EscPosOptions): Uint8Array {
  const { profile, paper, codepage, cut = true, openDrawer = false } = options;
  return Uint8Array.from([
    ...initialise,
    ...codeTable(profile.codepageNumbers[codepage]),
    ...blocks.flatMap((block) => encodeBlock(block, profile.columns[paper], options)),
    ...(cut ? [...feed(profile.feedBeforeCut), ...cuts[profile.cut]] : []),
    ...(openDrawer ? drawerPulseBytes(profile) : []),
  ]);
}

/** Opens the cash drawer that hangs on the printer. */
export function drawerPulseBytes({ drawerPulse }: PrinterProfile): Uint8Array {
  const { pin, onTime, offTime } = drawerPulse;
  return Uint8Array.of(esc, 112, pin, byte(onTime), byte(offTime));
}

function byte(value: number): number {
  if (Number.isInteger(value) && value >= 0 && value <= 255) return value;
  throw new Error(`Byte ESC/POS invalido: ${value}`);
}

const wholeBetween = (smallest: number, value: number, largest: number): number =>
  Math.min(largest, Math.max(smallest, Math.trunc(value)));

function encodeBlock(block: PrintBlock, width: number, options: EscPosOptions): number[] {
  const encodeLines = (lines: readonly string[]) =>
    lines.flatMap((line) => [...encodeText(line, options.codepage), lineFeed]);

  switch (block.kind) {
    case "text": {
      const { size = 1, tall = false } = block;
      return [
        ...align[block.align ?? "left"],
        ...emphasis(block.bold),
        ...letterSize(size, tall ? 2 : size),
        ...encodeLines(wrapTicketText(composed(block.text), Math.floor(width / size))),
        ...letterSize(1, 1),
        ...emphasis(false),
        ...align.left,
      ];
    }
    case "columns":
      return [
        ...emphasis(block.bold),
        ...encodeLines(layoutColumns(composed(block.left), composed(block.right), width)),
        ...emphasis(false),
      ];
    case "separator":
      return encodeLines([(block.char || "-").charAt(0).repeat(width)]);
    case "qr":
      return [
        ...align.center,
        ...encodeQrCommand(block.data, options.profile.qrModuleSize),
        lineFeed,
        ...align.left,
      ];
    case "feed":
      return feed(wholeBetween(0, block.lines, 255));
  }
}

/** Some systems write "ñ" as an n and a tilde of its own; on paper it is one character. */
const composed = (text: string): string => text.normalize("NFC");

const latinCharacters = {
  á: 160,
  é: 130,
  í: 161,
  ó: 162,
  ú: 163,
  ñ: 164,
  Ñ: 165,
  ü: 129,
  Ü: 154,
  É: 144,
  "¿": 168,
  "¡": 173,
  "°": 248,
};
const moreCapitals = { ...latinCharacters, Á: 181, Í: 214, Ó: 224, Ú: 233 };

const codepages: Record<CodepageId, Readonly<Record<string, number>>> = {
  cp437: latinCharacters,
  cp850: moreCapitals,
  cp858: { ...moreCapitals, "€": 213 },
};

/** One byte a character. What the printer doesn't have, and every control character, becomes "?". */
const encodeText = (text: string, codepage: CodepageId): number[] =>
  Array.from(text, (character) => {
    const code = codepages[codepage][character];
    return code ?? plainCode(character) ?? plainCode(withoutMarks(character)) ?? 63;
  });

const plainCode = (text: string): number | undefined =>
  /^[ -~]$/.test(text) ? text.charCodeAt(0) : undefined;

const withoutMarks = (character: string): string =>
  character.normalize("NFD").replace(/[\u0300-\u036f]/g, "");

/** Sets up the printer's own QR code generator, hands it the data and prints the symbol. */
function encodeQrCommand(data: string, moduleSize: number): number[] {
  if (/[^\0-~]/.test(data)) throw new Error("El QR solo admite texto ASCII");
  if (data.length < 1 || data.length > 7089) throw new Error("Datos del QR fuera de rango");
  const codes = Array.from(data, (character) => character.charCodeAt(0));
  return [
    ...qrFunction(65, [50, 0]), // model 2
    ...qrFunction(67, [wholeBetween(1, moduleSize, 16)]),
    ...qrFunction(69, [49]), // a code that still reads with 15 % of it damaged
    ...qrFunction(80, [48, ...codes]),
    ...qrFunction(81, [48]),
  ];
}

function qrFunction(number: number, parameters: readonly number[]): number[] {
  const length = parameters.length + 2;
  return [gs, 40, 107, length % 256, Math.floor(length / 256), 49, number, ...parameters];
}
