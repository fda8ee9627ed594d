import { html } from "hono/html";
import { qrMatrix, qrPath } from "#documents/receipt/qrMatrix";
import type { ReceiptFact, ReceiptLine, ReceiptModel } from "#documents/receipt/receiptModel";
import { publicPage } from "./publicPage";

// Read on the customer's phone, so it needs no script and nothing else from the server.

export const receiptPage = (receipt: ReceiptModel) =>
  publicPage(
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
  publicPage(
    "Comprobante aún no disponible",
    html`<section class="center">
    <h1>Tu comprobante aún no está disponible</h1>
    <p>Aparecerá aquí cuando la tienda lo haya enviado. Vuelve a abrir el enlace en unos minutos.</p>
  </section>`,
    html`<meta http-equiv="refresh" content="60" />`,
  );
