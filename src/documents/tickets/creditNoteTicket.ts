import { displayDateTime } from "#core/calendar";
import { toCents } from "#core/db/money/cents";
import type { Sale, SaleCancellation } from "#core/db/records/sale";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { buildCreditNotePayload } from "#einvoice/payloadRules";
import { buildQrText } from "#einvoice/ubl/xmlSignature";
import { saleTaxBreakdown } from "#pos/sales/saleTaxRules";
import type { Issuer } from "../receipt/issuerHeaderRules";
import { documentTitle, receiptNumber } from "../receipt/receiptFactsRules";
import { centered, type PrintBlock, plain, row, separator } from "./printBlockRules";
import {
  customerBlocks,
  fiscalNoticeBlocks,
  issuerHeaderBlocks,
  itemBlocks,
  totalBlocks,
} from "./saleTicket";

/** The credit note that takes a sale back, for the customer who got his money. */
export function buildCreditNoteBlocks(
  sale: Sale,
  cancellation: SaleCancellation,
  issuer: Issuer | null,
): PrintBlock[] {
  const { creditNoteSeries = "", creditNoteCorrelative = 0, cancelledAt, reason } = cancellation;
  const { creditNoteStatus: sunatStatus, creditNoteHash: sunatHash } = cancellation;
  const sunatQrData = sunatHash && qrText(sale, cancellation, issuer?.taxId ?? "", sunatHash);
  const { sunatStatus: _status, sunatHash: _hash, sunatQrData: _code, ...voided } = sale;
  return [
    ...issuerHeaderBlocks(issuer),
    separator,
    centered("NOTA DE CRÉDITO ELECTRÓNICA", { bold: true }),
    centered(formatDocumentNumber(creditNoteSeries, creditNoteCorrelative), {
      bold: true,
      size: 2,
    }),
    separator,
    row("Fecha:", displayDateTime(cancelledAt)),
    plain(`Anula: ${documentTitle(sale.documentType)} ${receiptNumber(sale)}`),
    plain(`Motivo: ${reason}`),
    ...customerBlocks(sale),
    separator,
    ...sale.items.flatMap(itemBlocks),
    separator,
    ...totalBlocks(sale),
    separator,
    ...fiscalNoticeBlocks({
      ...voided,
      ...(sunatStatus && { sunatStatus }),
      ...(sunatHash && { sunatHash }),
      ...(sunatQrData && { sunatQrData }),
    }),
  ];
}

function qrText(sale: Sale, cancellation: SaleCancellation, ruc: string, digest: string): string {
  const { igv, total } = saleTaxBreakdown(sale);
  const totals = { igv: toCents(igv), total: toCents(total) };
  return buildQrText(
    buildCreditNotePayload(sale, sale.items, cancellation),
    { ruc },
    { totals },
    digest,
  );
}
