import { divideRounded, formatFixed, subtractRounded, sumRounded } from "#core/db/money/numbers";
import { PdfDocument, pdfPageA4 } from "#documents/pdf/pdfWriter";
import { drawPdfPage } from "../../backend/server/models/pdfPage";

/** A supplier's invoice on paper. Its picture and its reading are made of the same words. */
export interface PaperInvoice {
  readonly ruc: string;
  readonly supplier: string;
  readonly series: string;
  readonly number: string;
  /** YYYY-MM-DD */
  readonly date: string;
  readonly lines: readonly PaperLine[];
  /** For a paper that says another one than its lines add up to. */
  readonly total?: number;
}

interface PaperLine {
  readonly code?: string;
  readonly description: string;
  readonly unit: string;
  readonly quantity: number;
  /** With IGV. */
  readonly price: number;
}

const amountOf = ({ quantity, price }: PaperLine): string => formatFixed(quantity * price, 2);

function totalsOf({ lines, total: printed }: PaperInvoice) {
  const total = printed ?? sumRounded(lines.map(amountOf).map(Number), 2);
  const net = divideRounded(total, 1.18, 2);
  const texts = [net, subtractRounded(total, net, 2), total].map((amount) =>
    formatFixed(amount, 2),
  );
  const [subtotal = "", igv = "", written = ""] = texts;
  return { subtotal, igv, total: written };
}

/** What a careful reader would copy. */
export function readingOf(invoice: PaperInvoice) {
  const { ruc, supplier, series, number, date, lines } = invoice;
  return {
    supplierRuc: ruc,
    supplierName: supplier,
    documentType: "FACTURA",
    series,
    number,
    issueDate: date,
    currency: "PEN",
    ...totalsOf(invoice),
    confidence: { supplier: "HIGH", document: "HIGH", issueDate: "HIGH", totals: "HIGH" },
    lines: lines.map((line) => ({
      description: line.description,
      code: line.code ?? "",
      unit: line.unit,
      quantity: String(line.quantity),
      unitPrice: formatFixed(line.price, 2),
      amount: amountOf(line),
      confidence: "HIGH",
    })),
  };
}

export function drawInvoice(...invoices: readonly PaperInvoice[]): Uint8Array<ArrayBuffer> {
  const document = new PdfDocument();
  for (const invoice of invoices) drawPage(document, invoice);
  return document.toBytes();
}

const columns = [40, 140, 360, 410, 480, 555] as const;

function drawPage(document: PdfDocument, invoice: PaperInvoice): void {
  const page = document.addPage();
  const right = pdfPageA4.width - 40;
  page.text(40, 60, invoice.supplier, { size: 18, bold: true });
  page.text(40, 80, `RUC ${invoice.ruc}`, { size: 12 });
  page.textRight(right, 60, "FACTURA ELECTRÓNICA", { size: 14, bold: true });
  page.textRight(right, 80, `${invoice.series}-${invoice.number}`, { size: 14 });
  page.textRight(right, 100, invoice.date.split("-").reverse().join("/"), { size: 12 });
  const rows = [
    ["CÓDIGO", "DESCRIPCIÓN", "UND", "CANT.", "P. UNIT.", "IMPORTE"],
    ...invoice.lines.map((line) => [
      line.code ?? "",
      line.description,
      line.unit,
      String(line.quantity),
      formatFixed(line.price, 2),
      amountOf(line),
    ]),
  ];
  rows.forEach((cells, row) => {
    const y = 140 + row * 24;
    cells.forEach((cell, column) => {
      const x = columns[column] ?? 0;
      if (column < 3) page.text(x, y, cell, { size: 11, bold: row === 0 });
      else page.textRight(x + 20, y, cell, { size: 11, bold: row === 0 });
    });
    page.line(40, y + 7, right, y + 7);
  });
  const { subtotal, igv, total } = totalsOf(invoice);
  const below = 160 + rows.length * 24;
  page.textRight(right, below, `OP. GRAVADA S/ ${subtotal}`, { size: 12 });
  page.textRight(right, below + 18, `IGV 18% S/ ${igv}`, { size: 12 });
  page.textRight(right, below + 40, `TOTAL S/ ${total}`, { size: 16, bold: true });
}

/** A JPEG of the paper. */
export async function photoOf(invoice: PaperInvoice): Promise<Buffer> {
  const page = await drawPdfPage(Buffer.from(drawInvoice(invoice)));
  if ("problem" in page) throw new Error(page.problem);
  return Buffer.from(page.jpeg, "base64");
}

/** Of the supplier whose products run out: boxes, a printed code, and twice the same milk. */
export const northernInvoice: PaperInvoice = {
  ruc: "20100047218",
  supplier: "DISTRIBUIDORA DEL NORTE S.A.C.",
  series: "F001",
  number: "00004512",
  date: new Date(Date.now() - 5 * 3_600_000).toISOString().slice(0, 10),
  lines: [
    { description: "ARZ COSTEÑO 1K CJ X 12", unit: "CJ", quantity: 2, price: 30 },
    { description: "AC PRIMOR 1 LT CJ 12", unit: "CJ", quantity: 1, price: 86.4 },
    { description: "LECHE GLORIA 400GR CJ X 24", unit: "CJ", quantity: 3, price: 79.2 },
    { description: "FIDEO SPAGHETTI D. VITTORIO", unit: "UND", quantity: 20, price: 2.1 },
    { code: "7750002000014", description: "CONSERVA 170", unit: "UND", quantity: 48, price: 4.8 },
    { description: "LECHE GLORIA 400GR", unit: "UND", quantity: 6, price: 3.3 },
  ],
};
