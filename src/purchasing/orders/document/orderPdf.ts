/*
 * Draws an order's document on A4 pages from the top down and answers the PDF's bytes. The parts
 * share a PdfPages, whose y says where the next one begins; each part reads it and most move it
 * on, so the order of the calls is the order on paper. Table, totals and notes ask for room first
 * and may start a new page. Footers come last, because they name the number of pages.
 */
import { ellipsizePdfText, wrapPdfText } from "#documents/pdf/pdfTextRules";
import {
  PdfDocument,
  type PdfImage,
  type PdfPage,
  pdfMutedColor,
  pdfPageA4,
} from "#documents/pdf/pdfWriter";
import {
  type DocumentKind,
  type DocumentLine,
  type DocumentParty,
  documentReference,
  type OrderDocument,
} from "./orderDocument";
import { contentWidth, drawPdfTable, left, type PdfColumn, PdfPages, right } from "./pdfPages";

/**
 * A table column that also knows its text. The place counts from 1, and the whole document is
 * passed for values that aren't part of a line, such as the expected date.
 */
interface OrderColumn extends PdfColumn {
  readonly cell: (line: DocumentLine, place: number, document: OrderDocument) => string;
}

const number = {
  title: "N°",
  width: 24,
  isRight: true,
  cell: (_: unknown, place: number) => `${place}`,
};
const code = { title: "Código", cell: (line: DocumentLine) => line.code };
const description = {
  title: "Descripción",
  isWrapped: true,
  cell: (line: DocumentLine) => line.description,
};
const quantity = { title: "Cantidad", isRight: true, cell: (line: DocumentLine) => line.quantity };
const unit = { title: "Unidades", cell: (line: DocumentLine) => line.unit };

/**
 * The widths of each kind have to add up to contentWidth, 515.28 on A4, or the cells no longer
 * match the rules and the heading's fill. For an order: 24 + 72 + 185 + 50 + 60 + 60 + 64.28 =
 * 515.28. A wider column must take its space from another.
 */
const columnsOf: Readonly<Record<DocumentKind, readonly OrderColumn[]>> = {
  RFQ: [
    number,
    { ...code, width: 82 },
    { ...description, width: 229 },
    { title: "Fecha prevista", width: 70, cell: (_line, _place, { expectedDate }) => expectedDate },
    { ...quantity, width: 52 },
    { ...unit, width: 58.28 },
  ],
  ORDER: [
    number,
    { ...code, width: 72 },
    { ...description, width: 185 },
    { ...quantity, width: 50 },
    { ...unit, width: 60 },
    { title: "Precio", width: 60, isRight: true, cell: ({ unitPrice }) => unitPrice },
    { title: "Subtotal", width: 64.28, isRight: true, cell: ({ subtotal }) => subtotal },
  ],
};

/** The document on A4 pages. */
export function renderOrderPdf(
  document: OrderDocument,
  logo?: PdfImage | undefined,
): Uint8Array<ArrayBuffer> {
  const reference = documentReference(document);
  const pdf = new PdfDocument(pdfPageA4.width, pdfPageA4.height, reference);
  // Runs only when makeRoom starts a further page; the first page has the full header instead. Its
  // baseline at 50 stays above 66, where makeRoom lets the content go on.
  const pages = new PdfPages(pdf, (page) => {
    page.text(left, 50, reference, { size: 10, bold: true });
    page.textRight(right, 50, document.shipTo.name, { size: 9, color: pdfMutedColor });
  });
  // The picture has to be added to the PDF before it can be drawn, since the page refers to it by
  // the name that addJpeg answers.
  drawDocumentHeader(pages, document, logo && { ...logo, name: pdf.addJpeg(logo) });
  drawParties(pages, document);
  const columns = columnsOf[document.kind];
  const rows = document.lines.map((line, index) =>
    columns.map(({ cell }) => cell(line, index + 1, document)),
  );
  drawPdfTable(pages, columns, rows);
  drawDocumentTotals(pages, document);
  drawNotes(pages, document);
  drawPageFooters(pages.all, document);
  return pdf.toBytes();
}

const logoBox = { width: 110, height: 56 };

function drawDocumentHeader(
  pages: PdfPages,
  document: OrderDocument,
  logo: (PdfImage & { readonly name: string }) | undefined,
): void {
  const { page, y: top } = pages;
  let start = left;
  if (logo) {
    // The smaller ratio fits both sides, and the 1 keeps a small logo from being enlarged. For 400
    // × 200 the ratios are 0.275 and 0.28, so it is drawn at 110 × 55.
    const scale = Math.min(1, logoBox.width / logo.width, logoBox.height / logo.height);
    page.image(logo.name, left, top, logo.width * scale, logo.height * scale);
    start += logo.width * scale + 12;
  }
  const { business, title, issueDate, expectedDate } = document;
  // Keeps 190 points free for the title and dates on the right. Without a logo 325.28 points
  // remain for the business; a logo 110 wide leaves 203.28.
  const width = right - 190 - start;
  const name = ellipsizePdfText(business.name, width, 13, true);
  page.text(start, top + 14, name, { size: 13, bold: true });
  for (const [index, line] of business.lines.entries()) {
    const text = ellipsizePdfText(line, width, 8.5);
    page.text(start, top + 30 + 12 * index, text, { size: 8.5, color: pdfMutedColor });
  }
  page.textRight(right, top + 14, title, { size: 15, bold: true });
  const numberLook = { size: 12, bold: true, color: pdfMutedColor };
  page.textRight(right, top + 32, document.number, numberLook);
  page.textRight(right, top + 48, `Fecha: ${issueDate}`, { size: 9 });
  page.textRight(right, top + 61, `Fecha prevista: ${expectedDate}`, { size: 9 });

  // The tallest of logo, business lines and right column sets the end; 64 clears the date at 61.
  // Three business lines give 30 + 36 = 66, so the rule stands 80 below the top.
  const end = top + Math.max(logoBox.height, 30 + 12 * business.lines.length, 64) + 14;
  page.line(left, end, right, end, 0.8);
  pages.y = end + 16;
}

/**
 * Two of these leave a gap of 24 within the content width: 2 × 245.64 + 24 = 515.28.
 */
const partyWidth = 245.64;

function drawParties(pages: PdfPages, { supplier, shipTo }: OrderDocument): void {
  // drawParty only reads pages.y, so both blocks start at the same height. The longer one then
  // decides where the table begins.
  const ends = [
    drawParty(pages, left, "Proveedor", supplier),
    drawParty(pages, right - partyWidth, "Dirección de envío", shipTo),
  ];
  pages.y = Math.max(...ends) + 12;
}

/** Answers where it ends. */
function drawParty(
  { page, y: top }: PdfPages,
  x: number,
  label: string,
  { name, lines }: DocumentParty,
): number {
  page.text(x, top, label.toUpperCase(), { size: 7.5, bold: true, color: pdfMutedColor });
  let y = top + 14;
  for (const line of wrapPdfText(name, partyWidth, 10, true, 2)) {
    page.text(x, y, line, { size: 10, bold: true });
    y += 12;
  }
  // Each detail may take two lines of its own, so the height depends on the wrapped lines and not
  // on the number of texts.
  for (const line of lines.flatMap((text) => wrapPdfText(text, partyWidth, 8.5, false, 2))) {
    page.text(x, y, line, { size: 8.5, color: pdfMutedColor });
    y += 11;
  }
  return y;
}

const totalsLeft = 355.28;

function drawDocumentTotals(pages: PdfPages, { totals }: OrderDocument): void {
  if (!totals) return;
  // The block moves y by 14 + 2 × 13 + 4 + 16 = 60, so it stays together on one page. Another row
  // here needs more room.
  pages.makeRoom(60);
  pages.y += 14;
  // Taken only after makeRoom, which may have put a new page in place of the old one.
  const { page } = pages;
  for (const [label, amount] of [
    ["Base imponible", totals.base],
    ["IGV 18 %", totals.igv],
  ] as const) {
    page.text(totalsLeft, pages.y, label, { size: 9, color: pdfMutedColor });
    page.textRight(right, pages.y, amount, { size: 9 });
    pages.y += 13;
  }
  // y already stands at the next baseline, so the rule is drawn 9 points back up, between the
  // rows.
  page.line(totalsLeft, pages.y - 9, right, pages.y - 9, 0.8);
  pages.y += 4;
  page.text(totalsLeft, pages.y, "Total", { size: 11, bold: true });
  page.textRight(right, pages.y, totals.total, { size: 11, bold: true });
  pages.y += 16;
}

function drawNotes(pages: PdfPages, { notes }: OrderDocument): void {
  if (!notes) return;
  // At most 12 lines are kept, which need 24 + 132 = 156 points and so fit on one page.
  const lines = wrapPdfText(notes, contentWidth, 8.5, false, 12);
  pages.makeRoom(24 + 11 * lines.length);
  pages.y += 14;
  const { page, y } = pages;
  page.text(left, y, "NOTAS", { size: 7.5, bold: true, color: pdfMutedColor });
  // y isn't moved past these lines, so the notes have to stay the last part drawn from the top
  // down.
  for (const [index, line] of lines.entries()) {
    page.text(left, y + 13 + 11 * index, line, { size: 8.5 });
  }
}

function drawPageFooters(pages: readonly PdfPage[], document: OrderDocument): void {
  const { height } = pdfPageA4;
  const look = { size: 7.5, color: pdfMutedColor };
  const about = `${documentReference(document)} · ${document.business.name}`;
  for (const [index, page] of pages.entries()) {
    page.line(left, height - 36, right, height - 36, 0.4);
    // The text may run from 40 to 465.28, which leaves 90 points for the page number at the right
    // edge.
    page.text(left, height - 24, ellipsizePdfText(about, right - 130, 7.5), look);
    page.textRight(right, height - 24, `Página ${index + 1} de ${pages.length}`, look);
  }
}
