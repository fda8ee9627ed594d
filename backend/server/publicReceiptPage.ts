import { html, raw } from "hono/html";
import { qrMatrix, qrPath } from "#documents/receipt/qrMatrix";
import type { ReceiptFact, ReceiptLine, ReceiptModel } from "#documents/receipt/receiptModel";

// Read on the customer's phone, so it needs no script and nothing else from the server.

export const receiptPage = (receipt: ReceiptModel) =>
  page(
    `${receipt.documentTitle} ${receipt.number}`,
    html`<header>
        <h1>${receipt.issuerTitle}</h1>
        ${receipt.issuerLines.map((line) => html`<p>${line}</p>`)}
      </header>
      <section class="center">
        <h2>${receipt.documentTitle}</h2>
        <p class="number">${receipt.number}</p>
        ${receipt.extraHeader.map((line) => html`<p>${line}</p>`)}
        ${receipt.cancelled ? html`<p class="cancelled">ANULADA</p>` : ""}
      </section>
      <section>${facts(receipt.facts)}</section>
      <section>
        <table>
          <thead>
            <tr>
              <th>Cant.</th>
              <th>Descripción</th>
              <th>Total</th>
            </tr>
          </thead>
          <tbody>
            ${receipt.lines.map(item)}
          </tbody>
        </table>
      </section>
      <section>
        ${facts(receipt.totals)}
        <p class="total"><span>Importe total</span> <strong>${receipt.total}</strong></p>
        <p class="center small">${receipt.amountInWords}</p>
      </section>
      <section class="center small">
        ${receipt.qrData ? qrCode(receipt.qrData) : ""}
        ${receipt.hash ? html`<p>Código Hash: ${receipt.hash}</p>` : ""}
        ${receipt.notices.map((notice) => html`<p>${notice}</p>`)}
      </section>
      <footer>
        <p>${receipt.footer}</p>
        <p class="small">Emitido con Zelto</p>
      </footer>`,
  );

const facts = (list: readonly ReceiptFact[]) =>
  html`<dl>
    ${list.map(
      ([label, value]) =>
        html`<div>
          <dt>${label}</dt>
          <dd>${value}</dd>
        </div>`,
    )}
  </dl>`;

const item = ({ component, quantity, description, unitPrice, total, discount }: ReceiptLine) =>
  component
    ? html`<tr class="small">
        <td></td>
        <td colspan="2">${quantity} x ${description}</td>
      </tr>`
    : html`<tr>
        <td>${quantity}</td>
        <td>
          ${description}
          <p class="small">${unitPrice} c/u${discount ? `, descuento ${discount}` : ""}</p>
        </td>
        <td>${total}</td>
      </tr>`;

function qrCode(data: string) {
  const matrix = qrMatrix(data);
  const size = matrix.length + 2;
  return html`<svg viewBox="-1 -1 ${size} ${size}" role="img" aria-label="Código QR">
    <path d="${qrPath(matrix)}" />
  </svg>`;
}

/** The till may still be without a connection. The page looks again by itself. */
export const notHereYetPage = () =>
  page(
    "Comprobante aún no disponible",
    html`<section class="center">
    <h1>Tu comprobante aún no está disponible</h1>
    <p>Aparecerá aquí cuando la tienda lo haya enviado. Vuelve a abrir el enlace en unos minutos.</p>
  </section>`,
    html`<meta http-equiv="refresh" content="60" />`,
  );

function page(title: string, content: unknown, head: unknown = "") {
  return html`<!doctype html>
    <html lang="es-PE">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <meta name="robots" content="noindex, nofollow" />
        <title>${title}</title>
        ${head}
        <style>
          ${raw(styles)}
        </style>
      </head>
      <body>
        <main>${content}</main>
      </body>
    </html>`;
}

const styles = `
  body { margin: 0; background: #f3f4ef; color: #16211b; font: 15px/1.4 system-ui, sans-serif;
    font-variant-numeric: tabular-nums; overflow-wrap: anywhere; }
  main { max-width: 420px; margin: 16px auto; padding: 24px 16px; border: 1px solid #dde0d7;
    border-radius: 18px; background: #fff; }
  h1, h2, p, dl, dd { margin: 0; }
  h1 { font-size: 20px; }
  h2 { font-size: 15px; }
  header, footer, .center { text-align: center; }
  section, footer { margin-top: 16px; padding-top: 16px; border-top: 1px solid #dde0d7; }
  main > section:first-child { margin-top: 0; border-top: 0; }
  header p, dt, th, .small { color: #4c5a52; font-size: 13px; }
  h1 + p { margin-top: 4px; }
  .number { font-size: 24px; font-weight: 700; }
  .cancelled { display: inline-block; padding: 4px 12px; border-radius: 8px; background: #fce4e1;
    color: #ad241b; font-weight: 700; }
  dl > div, .total { display: flex; justify-content: space-between; gap: 16px; padding: 2px 0; }
  dd { text-align: right; }
  table { width: 100%; border-collapse: collapse; }
  th, td { padding: 4px 12px 4px 0; text-align: left; vertical-align: top; }
  td:first-child { white-space: nowrap; }
  tr > :last-child:not([colspan]) { padding-right: 0; text-align: right; white-space: nowrap; }
  .total { align-items: baseline; font-size: 17px; font-weight: 600; }
  .total strong { font-size: 24px; }
  svg { width: 160px; height: 160px; shape-rendering: crispedges; }
  @media print { body { background: none; } main { margin: 0 auto; border: 0; } }
`;
