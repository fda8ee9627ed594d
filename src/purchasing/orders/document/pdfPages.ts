import { ellipsizePdfText, wrapPdfText } from "#documents/pdf/pdfTextRules";
import {
  type PdfColor,
  type PdfDocument,
  type PdfPage,
  pdfMutedColor,
  pdfPageA4,
} from "#documents/pdf/pdfWriter";

export const left = 40;
export const right = pdfPageA4.width - 40;
export const contentWidth = right - left;
/** Below it there is only the footer. */
const lowest = pdfPageA4.height - 48;

/** The pages of a document while it is drawn from the top down. */
export class PdfPages {
  readonly all: PdfPage[] = [];
  /** Where the next part begins. */
  y = left;
  page: PdfPage;

  constructor(
    private readonly pdf: PdfDocument,
    /** What stands at the top of every further page. */
    private readonly drawHead: (page: PdfPage) => void,
  ) {
    this.page = this.add();
  }

  /** Goes on to the next page where the part doesn't fit any more. */
  makeRoom(height: number): boolean {
    if (this.y + height <= lowest) return false;
    this.page = this.add();
    this.drawHead(this.page);
    this.y = 66;
    return true;
  }

  private add(): PdfPage {
    const page = this.pdf.addPage();
    this.all.push(page);
    return page;
  }
}

export interface PdfColumn {
  readonly title: string;
  readonly width: number;
  readonly isRight?: boolean;
  /** Long texts take up to three lines; elsewhere they are cut off. */
  readonly isWrapped?: boolean;
}

const fontSize = 8.5;
const lineHeight = 11;
const padding = 4;
const headerHeight = 19;
const headerFill: PdfColor = [0.95, 0.95, 0.94];

/** A table over as many pages as it needs, with its headings on each. */
export function drawPdfTable(
  pages: PdfPages,
  columns: readonly PdfColumn[],
  rows: readonly (readonly string[])[],
): void {
  pages.makeRoom(38);
  drawHeadings(pages, columns);
  for (const row of rows) {
    const cells = columns.map((column, index) => linesOf(column, row[index] ?? ""));
    const height = lineHeight * Math.max(...cells.map((lines) => lines.length)) + 2 * padding;
    if (pages.makeRoom(height)) drawHeadings(pages, columns);
    drawCells(pages, columns, cells, {});
    pages.y += height;
    pages.page.line(left, pages.y, right, pages.y, 0.4);
  }
}

function drawHeadings(pages: PdfPages, columns: readonly PdfColumn[]): void {
  pages.page.rect(left, pages.y, contentWidth, headerHeight, headerFill);
  const titles = columns.map(({ title, width }) => [
    ellipsizePdfText(title, width - 2 * padding, fontSize, true),
  ]);
  drawCells(pages, columns, titles, { bold: true, color: pdfMutedColor });
  pages.y += headerHeight;
}

function drawCells(
  { page, y }: PdfPages,
  columns: readonly PdfColumn[],
  cells: readonly (readonly string[])[],
  look: { readonly bold?: boolean; readonly color?: PdfColor },
): void {
  let x = left;
  for (const [index, { width, isRight }] of columns.entries()) {
    for (const [line, text] of (cells[index] ?? []).entries()) {
      const baseline = y + 12.5 + line * lineHeight;
      const options = { size: fontSize, ...look };
      if (isRight) page.textRight(x + width - padding, baseline, text, options);
      else page.text(x + padding, baseline, text, options);
    }
    x += width;
  }
}

const linesOf = ({ width, isWrapped }: PdfColumn, text: string): string[] =>
  isWrapped
    ? wrapPdfText(text, width - 2 * padding, fontSize, false, 3)
    : [ellipsizePdfText(text, width - 2 * padding, fontSize)];
