import { resolveAppUrl } from "#app/host/nativeHost";
import type { Soles } from "#core/db/money/cents";
import { moneyText } from "#core/db/money/soles";
import type { DocumentType } from "#core/db/records/sale";
import { normalizeMobile } from "#core/mobileRules";
import { secureToken } from "#core/secureRandom";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { chatLinkAddress, receiptLinkHost } from "../receiptSettings";

// The link to a sale's public page, and the message that carries it.

const tokenLength = 22;

/** 132 random bits: nobody finds a receipt by trying. */
export const newReceiptToken = (): string => secureToken(17).slice(0, tokenLength);

export const isValidReceiptToken = (token: string | undefined): token is string =>
  /^[A-Za-z0-9_-]{22}$/.test(token ?? "");

const receiptLinkPath = "/b/";

/** Without a host of their own, receipts are shown by the server that the application came from. */
export const receiptLinkUrl = (token: string, host: string = receiptLinkHost): string =>
  host
    ? `https://${host}${receiptLinkPath}${token}`
    : new URL(resolveAppUrl(receiptLinkPath + token), location.href).href;

/** "Boleta B001-000123" */
export function saleDocumentLabel(
  documentType: DocumentType,
  series: string,
  correlative: number,
): string {
  const names: Partial<Record<DocumentType, string>> = {
    FACTURA: "Factura",
    NOTA_VENTA: "Nota de venta",
  };
  return `${names[documentType] ?? "Boleta"} ${formatDocumentNumber(series, correlative)}`;
}

interface ReceiptMessage {
  readonly phone: string;
  readonly customerName?: string | undefined;
  readonly businessName: string;
  readonly documentLabel: string;
  readonly totalAmount: Soles;
  readonly url: string;
}

/** Opens a conversation with the customer and the message ready to send; null without a valid mobile number. */
export function receiptChatLink(message: ReceiptMessage): string | null {
  const mobile = normalizeMobile(message.phone);
  if (!mobile) return null;
  const business = message.businessName.trim() || "nuestra tienda";
  const amount = moneyText(message.totalAmount);
  const text = `${greeting(message.customerName)}, gracias por tu compra en ${business}. Tu ${message.documentLabel} por ${amount}: ${message.url}`;
  return `${chatLinkAddress}51${mobile}?text=${encodeURIComponent(text)}`;
}

/** Nobody is called "Clientes varios". */
function greeting(customerName = ""): string {
  const [firstName = ""] = customerName.trim().split(/\s+/);
  return /^(clientes?)?$/i.test(firstName) ? "Hola" : `Hola ${firstName}`;
}
