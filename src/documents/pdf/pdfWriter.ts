/*
 * Builds a PDF in memory from texts, lines, boxes and JPEG pictures. Pages only gather drawing
 * operators as strings; the document's toBytes then turns them into numbered objects and adds the
 * table of their offsets. References are worked out from places in the object list, so that list
 * and the numbers must change together.
 */
import { trimDecimalZeros } from "#core/db/money/exactDecimal";
import { formatFixed } from "#core/db/money/numbers";
import { pdfString, pdfTextWidth } from "./pdfTextRules";

// Writes PDF 1.4 without any font file. Lengths are points (1/72 inch), measured from the page's upper left corner.

/** Red, green and blue, each from 0 to 1. */
export type PdfColor = readonly [number, number, number];

export const pdfInkColor: PdfColor = [0.11, 0.1, 0.09];
export const pdfMutedColor: PdfColor = [0.42, 0.4, 0.38];
export const pdfRuleColor: PdfColor = [0.84, 0.83, 0.81];

export const pdfPageA4 = { width: 595.28, height: 841.89 };
export const pdfMimeType = "application/pdf";

export interface PdfTextOptions {
  readonly size?: number;
  readonly bold?: boolean;
  readonly color?: PdfColor;
}

/** A baseline RGB JPEG with its true size in pixels. */
export interface PdfImage {
  readonly jpeg: Uint8Array;
  readonly width: number;
  readonly height: number;
}

export class PdfPage {
  /**
   * Readers paint in this order, so what is added later covers what was there before.
   */
  readonly operations: string[] = [];

  constructor(private readonly height: number) {}

  /** `y` is the line on which the letters stand. */
  text(x: number, y: number, text: string, options: PdfTextOptions = {}): void {
    const { size = 10, bold = false, color = pdfInkColor } = options;
    const font = bold ? "F2" : "F1";
    // PDF measures y from the bottom of the page, so it is turned round here: 20 on a page 200
    // high is written as 180.
    this.operations.push(
      `BT /${font} ${numbers(size)} Tf ${numbers(...color)} rg ${numbers(x, this.height - y)} Td (${pdfString(text)}) Tj ET`,
    );
  }

  textRight(right: number, y: number, text: string, options: PdfTextOptions = {}): void {
    // Measuring comes before `text` fills in its defaults, so the size of 10 here has to stay the
    // same as there.
    this.text(right - pdfTextWidth(text, options.size ?? 10, options.bold), y, text, options);
  }

  textCenter(center: number, y: number, text: string, options: PdfTextOptions = {}): void {
    const width = pdfTextWidth(text, options.size ?? 10, options.bold);
    this.text(center - width / 2, y, text, options);
  }

  line(x1: number, y1: number, x2: number, y2: number, width = 0.5, color = pdfRuleColor): void {
    const from = numbers(x1, this.height - y1);
    const to = numbers(x2, this.height - y2);
    this.operations.push(`${numbers(width)} w ${numbers(...color)} RG ${from} m ${to} l S`);
  }

  rect(x: number, y: number, width: number, height: number, color: PdfColor): void {
    // The operator wants the lower left corner: on a page 20 high, a box at 10 with a height of 5
    // starts at 20 - 10 - 5 = 5.
    const box = numbers(x, this.height - y - height, width, height);
    this.operations.push(`${numbers(...color)} rg ${box} re f`);
  }

  /** `name` is what adding the image to the document answered. */
  image(name: string, x: number, y: number, width: number, height: number): void {
    // A picture fills a square of one by one, which this matrix stretches and moves into place.
    // The q and Q around it keep the matrix from shifting whatever is drawn next.
    const place = numbers(width, 0, 0, height, x, this.height - y - height);
    this.operations.push(`q ${place} cm /${name} Do Q`);
  }
}

export class PdfDocument {
  private readonly pages: PdfPage[] = [];
  private readonly images: PdfImage[] = [];

  constructor(
    private readonly width = pdfPageA4.width,
    private readonly height = pdfPageA4.height,
    private readonly title = "",
  ) {}

  addPage(): PdfPage {
    const page = new PdfPage(this.height);
    this.pages.push(page);
    return page;
  }

  /** Answers the name by which every page can draw it. */
  addJpeg(image: PdfImage): string {
    this.images.push(image);
    // Names count from 1, and pageObject forms the same ones again from the order of the list.
    return `Im${this.images.length}`;
  }

  toBytes(): Uint8Array<ArrayBuffer> {
    const pages = this.pages.length > 0 ? this.pages : [new PdfPage(this.height)];
    const firstImage = 5; // after the catalogue, the list of pages and the two fonts
    const firstContent = firstImage + this.images.length;
    // Each page takes two objects, its content and then itself. With one picture the first content
    // is object 6, so the pages are 7, 9 and so on.
    const pageNumbers = pages.map((_, index) => firstContent + 2 * index + 1);
    const kids = pageNumbers.map((number) => `${number} 0 R`).join(" ");

    // The order is the numbering: the fonts must stay 3 and 4, and the title must come last, where
    // the trailer points.
    return serialize([
      ["<< /Type /Catalog /Pages 2 0 R >>"],
      [`<< /Type /Pages /Kids [${kids}] /Count ${pages.length} >>`],
      [font("Helvetica")],
      [font("Helvetica-Bold")],
      ...this.images.map(imageObject),
      ...pages.flatMap((page, index) => [
        stream("", toBytes(page.operations.join("\n"))),
        [this.pageObject(firstContent + 2 * index, firstImage)],
      ]),
      [`<< /Title (${pdfString(this.title)}) /Producer (Zelto) >>`],
    ]);
  }

  private pageObject(content: number, firstImage: number): string {
    // Each page lists all pictures, drawn on it or not.
    const images = this.images.map((_, index) => `/Im${index + 1} ${firstImage + index} 0 R`);
    const imageList = images.length > 0 ? ` /XObject << ${images.join(" ")} >>` : "";
    const box = numbers(0, 0, this.width, this.height);
    return `<< /Type /Page /Parent 2 0 R /MediaBox [${box}] /Resources << /Font << /F1 3 0 R /F2 4 0 R >>${imageList} >> /Contents ${content} 0 R >>`;
  }
}

/** At most two decimals, and none that say nothing. */
const numbers = (...values: readonly number[]): string =>
  values.map((value) => trimDecimalZeros(formatFixed(value, 2))).join(" ");

/** The pieces of one numbered object, texts with one character for each byte. */
type PdfObject = readonly (string | Uint8Array)[];

const font = (name: string): string =>
  `<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`;

/**
 * The JPEG goes in unchanged and the reader decodes it, so its colours must really be RGB with 8
 * bits each.
 */
const imageObject = ({ jpeg, width, height }: PdfImage): PdfObject =>
  stream(
    `/Type /XObject /Subtype /Image /Width ${width} /Height ${height} /ColorSpace /DeviceRGB /BitsPerComponent 8 /Filter /DCTDecode`,
    jpeg,
  );

/**
 * The length counts the data alone, without the line breaks around it.
 */
const stream = (dictionary: string, data: Uint8Array): PdfObject => [
  `<< ${dictionary} /Length ${data.length} >>\nstream\n`,
  data,
  "\nendstream",
];

/** Numbers the objects and lists where each begins: readers find them by that. */
function serialize(objects: readonly PdfObject[]): Uint8Array<ArrayBuffer> {
  const pieces: Uint8Array[] = [];
  let length = 0;
  const write = (piece: string | Uint8Array) => {
    // Offsets count bytes, so a text is converted before it is measured.
    const bytes = typeof piece === "string" ? toBytes(piece) : piece;
    pieces.push(bytes);
    length += bytes.length;
  };

  write("%PDF-1.4\n%\u00e2\u00e3\u00cf\u00d3\n");
  const offsets = objects.map((object, index) => {
    const offset = length;
    write(`${index + 1} 0 obj\n`);
    object.forEach(write);
    write("\nendobj\n");
    return offset;
  });

  const tableOffset = length;
  // An entry must be exactly 20 bytes long, including the blank before the line break, because
  // readers jump to it by its number.
  const entries = offsets.map((offset) => `${String(offset).padStart(10, "0")} 00000 n \n`);
  // The count is one higher than the number of objects, since the table begins with the free entry
  // 0.
  write(`xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${entries.join("")}`);
  write(`trailer\n<< /Size ${objects.length + 1} /Root 1 0 R /Info ${objects.length} 0 R >>\n`);
  write(`startxref\n${tableOffset}\n%%EOF\n`);
  return joined(pieces, length);
}

/**
 * A byte keeps only the low eight bits of a code, so texts from outside have to go through
 * pdfString first.
 */
const toBytes = (text: string): Uint8Array =>
  Uint8Array.from(text, (character) => character.charCodeAt(0));

function joined(pieces: readonly Uint8Array[], length: number): Uint8Array<ArrayBuffer> {
  // The length must be the sum of all pieces: with less `set` throws, with more zeros are left at
  // the end.
  const bytes = new Uint8Array(length);
  let end = 0;
  for (const piece of pieces) {
    bytes.set(piece, end);
    end += piece.length;
  }
  return bytes;
}
