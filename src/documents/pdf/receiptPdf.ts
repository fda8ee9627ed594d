/*
 * Lays a receipt out from top to bottom on a single page whose height depends on its content. The
 * same layout runs twice: first without a page, to learn the height, then on a page of that
 * height. The draw functions share one Layout, place their piece at its y and move y down past it.
 * They must move it by the same amount with and without a page, or the second pass would no longer
 * fit the height that the first one measured.
 */
import { qrDarkRuns, qrMatrix } from "../receipt/qrMatrix";
import type { ReceiptLine, ReceiptModel } from "../receipt/receiptModel";
import { wrapPdfText } from "./pdfTextRules";
import {
  PdfDocument,
  type PdfPage,
  type PdfTextOptions,
  pdfInkColor,
  pdfMutedColor,
  pdfRuleColor,
} from "./pdfWriter";

/**
 * In points, 72 to the inch: 80 / 25.4 * 72 = 226.77.
 */
const pageWidth = 226.77; // 80 mm
const margin = 12;
const contentWidth = pageWidth - 2 * margin;
const center = pageWidth / 2;
const right = pageWidth - margin;

const quantityWidth = 26;
const unitPriceWidth = 40;
const totalWidth = 44;
const descriptionLeft = margin + quantityWidth;
/**
 * The last 4 points are two gaps of 2, one on each side of the unit price column. That leaves
 * 202.77 - 26 - 40 - 44 - 4 = 88.77 points for the description.
 */
const descriptionWidth = contentWidth - quantityWidth - unitPriceWidth - totalWidth - 4;
const unitPriceRight = right - totalWidth - 2;

const qrSize = 96;

/** One page, 80 mm wide and as long as the receipt. */
export function renderReceiptPdf(model: ReceiptModel): Uint8Array<ArrayBuffer> {
  // The document takes its height when it is created, so the measuring pass has to come first.
  // Rounding up keeps the page from being shorter than its content.
  const height = Math.ceil(layoutReceiptPdf(model, undefined));
  const title = `${model.documentTitle} ${model.number}`;
  const document = new PdfDocument(pageWidth, height, title);
  layoutReceiptPdf(model, document.addPage());
  return document.toBytes();
}

/** boleta-B001-000123.pdf */
export function receiptPdfFileName({
  isInternalNote,
  documentTitle,
  number,
}: ReceiptModel): string {
  // Any title that doesn't start with FACTURA counts as a boleta here, so the next line has to let
  // the internal note win.
  const invoice = documentTitle.startsWith("FACTURA") ? "factura" : "boleta";
  const kind = isInternalNote ? "nota-de-venta" : invoice;
  // Replaces character by character, so a slash in a series can't turn into a folder.
  return `${kind}-${number.replace(/[^A-Za-z0-9.-]/g, "_")}.pdf`;
}

/** Where the next piece begins, and the page; without one the receipt is only measured. */
interface Layout {
  /**
   * Grows down the page. A piece that forgets to move it is overprinted by the next one.
   */
  y: number;
  readonly page: PdfPage | undefined;
}

/** Draws the receipt and answers how high it is. */
function layoutReceiptPdf(model: ReceiptModel, page: PdfPage | undefined): number {
  // The top margin is counted here and the bottom one in the returned height.
  const layout: Layout = { y: margin, page };
  const small = { size: 7.5, color: pdfMutedColor };
  const smallest = { size: 6.5, color: pdfMutedColor };
  const bold = (size: number) => ({ size, bold: true });

  drawCenteredLines(layout, model.issuerTitle.toUpperCase(), bold(11));
  for (const line of model.issuerLines) drawCenteredLines(layout, line, small);

  drawRule(layout);
  drawCenteredLines(layout, model.documentTitle, bold(9));
  drawCenteredLines(layout, model.number, bold(11));
  for (const line of model.extraHeader) drawCenteredLines(layout, line, bold(8));
  if (model.cancelled) drawCenteredLines(layout, "ANULADA", bold(10));

  drawRule(layout);
  for (const [label, value] of model.facts) drawFactRow(layout, label, value);

  drawRule(layout);
  drawReceiptItems(layout, model.lines);

  drawRule(layout);
  for (const [label, value] of model.totals) drawFactRow(layout, label, value);
  drawFactRow(layout, "IMPORTE TOTAL", model.total, bold(10));
  drawCenteredLines(layout, model.amountInWords, bold(7));

  drawRule(layout);
  // Without data the code takes no room at all, and the hash or the notices move up.
  if (model.qrData) drawReceiptQr(layout, model.qrData);
  if (model.hash) drawCenteredLines(layout, `Código Hash: ${model.hash}`, smallest);
  for (const notice of model.notices) {
    // A notice written wholly in capitals is printed bold, so its spelling in the model decides
    // its weight.
    drawCenteredLines(layout, notice, { size: 7, bold: notice === notice.toUpperCase() });
  }

  drawRule(layout);
  drawCenteredLines(layout, model.footer.toUpperCase(), bold(8));
  drawCenteredLines(layout, "Emitido con Zelto", smallest);
  return layout.y + margin;
}

function drawCenteredLines(layout: Layout, text: string, options: PdfTextOptions): void {
  const { size = 8, bold } = options;
  for (const line of wrapPdfText(text, contentWidth, size, bold)) {
    // Text is placed by its baseline, one letter size below the top of the line. At size 11 a line
    // therefore takes 14 points, 3 of them as space below.
    layout.page?.textCenter(center, layout.y + size, line, options);
    layout.y += size + 3;
  }
}

function drawFactRow(
  layout: Layout,
  label: string,
  value: string,
  { size, bold }: { size: number; bold: boolean } = { size: 8, bold: false },
): void {
  const { page, y } = layout;
  // Only the value wraps, within 60 % of the width (about 121 points). The label is drawn as one
  // line and has to fit in what remains.
  const lines = wrapPdfText(value, contentWidth * 0.6, size, bold);
  const color = bold ? pdfInkColor : pdfMutedColor;
  page?.text(margin, y + size, label, { size, bold, color });
  lines.forEach((line, index) => {
    page?.textRight(right, y + size + index * (size + 2), line, { size, bold });
  });
  // The number of value lines sets the height: two lines at size 8 take 2 * 10 + 2 = 22 points.
  layout.y += lines.length * (size + 2) + 2;
}

function drawRule(layout: Layout): void {
  layout.y += 3;
  layout.page?.line(margin, layout.y, right, layout.y, 0.6, pdfRuleColor);
  layout.y += 5;
}

function drawReceiptItems(layout: Layout, lines: readonly ReceiptLine[]): void {
  const { page, y } = layout;
  const header = { size: 7, bold: true };
  page?.text(margin, y + 7, "CANT", header);
  page?.text(descriptionLeft, y + 7, "DESCRIPCIÓN", header);
  page?.textRight(unitPriceRight, y + 7, "P.U.", header);
  page?.textRight(right, y + 7, "TOTAL", header);
  layout.y += 11;
  for (const line of lines) {
    // Components are entries of the same flat list, so they appear under their combo only because
    // the model lists them in that order.
    if (line.component) drawComponent(layout, line);
    else drawItem(layout, line);
  }
}

function drawComponent(layout: Layout, { quantity, description }: ReceiptLine): void {
  const text = `${quantity} x ${description}`.toUpperCase();
  // A component has no prices of its own, so its text may run on across the unit price column.
  for (const line of wrapPdfText(text, descriptionWidth + 40, 7)) {
    layout.page?.text(descriptionLeft + 6, layout.y + 7, line, { size: 7, color: pdfMutedColor });
    layout.y += 9;
  }
}

function drawItem(layout: Layout, line: ReceiptLine): void {
  const { page, y } = layout;
  // Quantity, prices and the first description line share this baseline; further description lines
  // go below it.
  const baseline = y + 7.5;
  const description = wrapPdfText(line.description.toUpperCase(), descriptionWidth, 7.5);
  page?.text(margin, baseline, line.quantity, { size: 7.5, bold: true });
  page?.textRight(unitPriceRight, baseline, line.unitPrice, { size: 7.5 });
  page?.textRight(right, baseline, line.total, { size: 7.5, bold: true });
  description.forEach((text, index) => {
    page?.text(descriptionLeft, baseline + index * 9.5, text, { size: 7.5 });
  });
  // Two description lines take 2 * 9.5 + 1 = 20 points. The discount row below has to use the
  // moved layout.y, because y still holds the top of the item.
  layout.y += description.length * 9.5 + 1;
  if (!line.discount) return;

  const muted = { size: 7, color: pdfMutedColor };
  page?.text(descriptionLeft, layout.y + 7, "DESCUENTO", muted);
  // The sign is added here, so the model gives the discount without one: "1.50" is printed as
  // "-1.50".
  page?.textRight(right, layout.y + 7, `-${line.discount}`, muted);
  layout.y += 9;
}

function drawReceiptQr(layout: Layout, data: string): void {
  const { page, y } = layout;
  // Measuring skips the matrix, because the symbol is equally large whatever it holds.
  if (page) {
    const matrix = qrMatrix(data);
    // More data means more modules in the same 96 points, so each gets smaller: 33 a side gives
    // about 2.9 points each.
    const module = qrSize / matrix.length;
    const left = center - qrSize / 2;
    const overlap = 0.05; // readers would show fine white lines between the pieces
    for (const { row, column, length } of qrDarkRuns(matrix)) {
      page.rect(
        left + column * module,
        y + row * module,
        length * module + overlap,
        module + overlap,
        pdfInkColor,
      );
    }
  }
  // Stands outside the condition so that both passes count the same 102 points.
  layout.y += qrSize + 6;
}
