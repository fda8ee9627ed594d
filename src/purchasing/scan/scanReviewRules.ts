import type { InvoiceScanDraft } from "#core/db/records/invoiceScan";
import type { ScannedInvoiceCheck } from "./checks/scannedInvoiceRules";
import type { LineMatch } from "./matching/matchLineRules";

/** An invoice as somebody looks at it before its goods come in. */
export interface ScanReview {
  readonly draft: InvoiceScanDraft;
  readonly scan: ScannedInvoiceCheck;
  readonly match: {
    /** One for each line of the scan. */
    readonly lines: readonly LineMatch[];
    /** Learned names of what the store doesn't have any more. */
    readonly staleAliasIds: readonly string[];
  };
}

/** Lines whose product or pack isn't certain, or that were hard to read. */
export const countLinesToReview = ({ scan, match }: ScanReview): number =>
  scan.lines.filter(({ review }, place) => {
    const selected = match.lines[place]?.selected; // only where it is certain
    return review || !selected || selected.presentation.isUnsure;
  }).length;
