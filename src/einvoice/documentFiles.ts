/*
 * Fetches the XML or the CDR of a sale, or of its credit note, as text. Both exports end in one
 * request to the backend, which differs only in the outbox id; a sale that carries the text itself
 * needs no request. Each failure is thrown as an Error with a Spanish message.
 */
import { resolveAppUrl } from "#app/host/nativeHost";
import type { Sale } from "#core/db/records/sale";
import { buildApiHeaders } from "#core/device/backendClient";
import { creditNoteOutboxId, saleOutboxId } from "./payloadRules";
import { asObject, serviceErrorMessage } from "./sending/serviceAnswerRules";

export type DocumentFile = "xml" | "cdr";

/** A demonstration's files lie in its sale. Those of a real document are kept by the backend alone. */
export async function loadDocumentFile(sale: Sale, file: DocumentFile): Promise<string> {
  const own = file === "xml" ? sale.xmlContent : sale.cdrContent;
  // An empty text counts as none, so the backend is asked then too.
  return own || loadFile(sale, saleOutboxId(sale.id), file);
}

/** Of the credit note that takes the sale back. */
export const loadCreditNoteFile = (sale: Sale, file: DocumentFile): Promise<string> =>
  loadFile(sale, creditNoteOutboxId(sale.id), file);

async function loadFile(sale: Sale, key: string, file: DocumentFile): Promise<string> {
  // Each part is encoded by itself, so a slash within an id can't split the path.
  const path = [sale.tenantId, key].map(encodeURIComponent).join("/");
  const response = await fetch(resolveAppUrl(`/api/sunat/documents/${path}`), {
    headers: await buildApiHeaders(sale.tenantId),
  }).catch(() => null);
  if (!response) throw new Error("Sin conexión con la nube. Intente de nuevo.");
  // A body that isn't JSON is read as null, so the status below still decides which error is
  // thrown.
  const answer = asObject(await response.json().catch(() => null));
  if (!response.ok) {
    throw new Error(serviceErrorMessage(answer.error, "La nube no pudo dar el archivo."));
  }
  // The answer names its texts "xml" and "cdr", just like the type above.
  const content = answer[file];
  if (typeof content !== "string" || !content) {
    throw new Error("SUNAT no ha dado una constancia de este comprobante.");
  }
  return content;
}
