/*
 * Sends one prepared file to the server and brings the reply into a ScanAnswer. The text of the
 * reply goes through parseJson to scanAnswerOf, and a good reading ends in parseInvoiceScan. A
 * refusal carries a code and a message, the server's own or the one from scanErrorMessages.
 */
import { resolveAppUrl } from "#app/host/nativeHost";
import { type Answer, failed } from "#core/answer";
import type { TenantId } from "#core/db/records/ids";
import type { InvoiceScan } from "#core/db/records/invoiceScan";
import { buildApiHeaders } from "#core/device/backendClient";
import { parseInvoiceScan } from "./invoiceScanRules";
import type { PreparedInvoiceFile } from "./prepareInvoiceFile";
import { type ScanFailureCode, scanErrorMessages } from "./scanFailureRules";

/**
 * What the server may say. OFFLINE, BAD_RESPONSE and CANCELLED are set on the device, so a server
 * that sends one of them gets BAD_RESPONSE.
 */
const serverCodes: readonly unknown[] = [
  "UNREADABLE",
  "TOO_LARGE",
  "BAD_FILE",
  "PDF_PAGES",
  "RATE_LIMIT",
  "AI_NOT_CONFIGURED",
  "AI_UNAVAILABLE",
] satisfies ScanFailureCode[];

type ScanAnswer = Answer<InvoiceScan, { readonly code: ScanFailureCode }>;

/** Lets the server read one page of an invoice. */
export async function requestInvoiceScan(
  file: PreparedInvoiceFile,
  tenantId: TenantId,
  signal: AbortSignal,
): Promise<ScanAnswer> {
  try {
    const response = await fetch(resolveAppUrl("/api/ai/invoice-scan"), {
      method: "POST",
      headers: await buildApiHeaders(tenantId),
      body: JSON.stringify(file),
      signal,
    });
    return scanAnswerOf(response.ok, parseJson(await response.text()));
  } catch {
    // Reading the body is inside the try as well, so an abort halfway through it still counts as
    // CANCELLED.
    return refused(signal.aborted ? "CANCELLED" : "OFFLINE");
  }
}

/** A proxy on the way answers with a page of its own. */
function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function scanAnswerOf(isOk: boolean, answer: unknown): ScanAnswer {
  // Taking members from null would throw, so a reply that is no JSON goes on as {} and ends as
  // BAD_RESPONSE.
  const { ok, scan, code, error } = (answer ?? {}) as Record<string, unknown>;
  const { lines, total } = (scan ?? {}) as Partial<InvoiceScan>;
  // Stricter than parseInvoiceScan, which would turn a missing total into "" and missing lines
  // into an empty list.
  if (isOk && ok === true && Array.isArray(lines) && typeof total === "string") {
    return { ok: true, value: parseInvoiceScan(scan) };
  }
  const known = serverCodes.includes(code) ? (code as ScanFailureCode) : "BAD_RESPONSE";
  // An undefined message lets the default of refused step in.
  return refused(known, typeof error === "string" && error ? error : undefined);
}

const refused = (code: ScanFailureCode, message: string = scanErrorMessages[code]) => ({
  ...failed(message),
  code,
});
