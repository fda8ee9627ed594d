import type { IsoTime, TenantId, UserId } from "#core/db/records/ids";
import type { InvoiceScan, InvoiceScanDraft, SunatQrData } from "#core/db/records/invoiceScan";

export const maxScanPages = 2;

const scanDraftDays = 7;

interface ReadPage {
  readonly scan: InvoiceScan;
  readonly qr: SunatQrData | null;
}

interface NewDraft {
  readonly id: string;
  readonly tenantId: TenantId;
  readonly userId: UserId;
}

/** The draft with one more page. What was put right before belongs to the pages before: it goes. */
export function buildScanDraft(
  base: InvoiceScanDraft | NewDraft,
  { scan, qr }: ReadPage,
  now: Date,
): InvoiceScanDraft {
  const { id, tenantId, userId } = base;
  const held = "scans" in base ? base : undefined;
  const updatedAt = now.toISOString();
  return {
    id,
    tenantId,
    userId,
    scans: [...(held?.scans ?? []), scan],
    qr: held?.qr ?? qr,
    createdAt: held?.createdAt ?? updatedAt,
    updatedAt,
    expiresAt: new Date(now.getTime() + scanDraftDays * 86_400_000).toISOString(),
  };
}

export const isScanDraftExpired = ({ expiresAt }: InvoiceScanDraft, now: IsoTime): boolean =>
  expiresAt <= now;
