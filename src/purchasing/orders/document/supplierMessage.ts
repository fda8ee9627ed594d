import type { Supplier } from "#core/db/records/supplier";
import { normalizeMobile } from "#core/mobileRules";
import { chatLinkAddress } from "#documents/receiptSettings";
import { documentReference, type OrderDocument } from "./orderDocument";

const mostLines = 25;

/** What is written to the supplier: the document in short, which itself is attached by hand. */
export function buildSupplierMessage(document: OrderDocument, contactName = ""): string {
  const { title, number, business, lines, shipTo, totals, expectedDate } = document;
  const [firstName = ""] = contactName.trim().split(/\s+/);
  const left = lines.length - mostLines;
  return [
    `Hola${firstName && ` ${firstName}`}, le enviamos la ${title.toLowerCase()} ${number} de ${business.name}.`,
    "",
    ...lines
      .slice(0, mostLines)
      .map(({ quantity, unit, description }) => `- ${quantity} ${unit} ${description}`),
    ...(left > 0 ? [`y ${left} productos mas (ver el PDF).`] : []),
    "",
    `Fecha prevista: ${expectedDate}.`,
    `Entregar en: ${[shipTo.name, ...shipTo.lines.slice(0, 1)].join(", ")}.`,
    totals ? `Total con IGV: ${totals.total}.` : "Por favor envíenos su cotización.",
  ].join("\n");
}

/** Opens a chat with the message ready to send; nothing without a mobile number. */
export function whatsappLink({ whatsapp }: Pick<Supplier, "whatsapp">, text: string) {
  const mobile = normalizeMobile(whatsapp ?? "");
  return mobile ? `${chatLinkAddress}51${mobile}?text=${encodeURIComponent(text)}` : undefined;
}

export function mailLink(
  { email }: Pick<Supplier, "email">,
  document: OrderDocument,
  text: string,
): string | undefined {
  const address = email?.trim();
  if (!address) return undefined;
  const subject = `${documentReference(document)} - ${document.business.name}`;
  // Mail programs want line breaks as in a letter.
  const body = text.replaceAll("\n", "\r\n");
  return `mailto:${encodeURIComponent(address)}?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`;
}
