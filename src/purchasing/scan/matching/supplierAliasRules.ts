import type { IsoTime, TenantId, UserId } from "#core/db/records/ids";
import type { ChosenItem, SupplierProductAlias } from "#core/db/records/invoiceScan";
import { rucCheckDigitMatches } from "#einvoice/customerDocumentRules";
import { hashText } from "#purchasing/suppliers/supplierMatchRules";
import { normalizeInvoiceText } from "./invoiceTextRules";

/** Stands for a supplier whose RUC isn't known. */
export const wildcardSupplier = "*";

export const supplierKey = (ruc: string): string =>
  rucCheckDigitMatches(ruc) ? ruc : wildcardSupplier;

/** A line that somebody received as this item. */
export interface ConfirmedLine extends ChosenItem {
  readonly printedText: string;
}

/** Two devices that learn the same name write the same record. Stored records carry the id: it must never change. */
export const supplierAliasId = (tenantId: TenantId, supplier: string, text: string): string =>
  `spa-${hashText([tenantId, supplier, text].join("\n"))}`;

const mostAliases = 5000;
const longestPrintedText = 300;

interface Learning {
  readonly tenantId: TenantId;
  readonly supplierRuc: string;
  readonly userId: UserId;
  readonly now: IsoTime;
  readonly lines: readonly ConfirmedLine[];
}

/** What to write after a delivery, and which names that nobody uses make room for it. */
export function planAliasChanges(
  { tenantId, supplierRuc, userId, now, lines }: Learning,
  existing: readonly SupplierProductAlias[],
): { readonly records: readonly SupplierProductAlias[]; readonly evictedIds: readonly string[] } {
  const supplier = supplierKey(supplierRuc);
  const stored = new Map(existing.map((alias) => [alias.id, alias]));
  const records = new Map<string, SupplierProductAlias>();
  for (const line of lines) {
    const { printedText, itemType, itemId } = line;
    const normalizedText = normalizeInvoiceText(printedText);
    if (!normalizedText || !itemId) continue;
    const id = supplierAliasId(tenantId, supplier, normalizedText);
    const before = stored.get(id);
    const known = before?.itemType === itemType && before.itemId === itemId ? before : undefined;
    // Another line may have printed a measure: what somebody chose for those without one stays.
    const pack = known?.isPackChosen && !line.isPackChosen ? known : line;
    records.set(id, {
      id,
      tenantId,
      supplierRuc: supplier,
      normalizedText,
      printedText: printedText.trim().slice(0, longestPrintedText),
      itemType,
      itemId,
      entryUnit: pack.entryUnit,
      unitsPerPack: pack.unitsPerPack > 0 ? pack.unitsPerPack : 1,
      ...(pack.isPackChosen && { isPackChosen: true }),
      timesUsed: (known?.timesUsed ?? 0) + 1,
      lastUsedAt: now,
      createdBy: known?.createdBy ?? userId,
      updatedAt: now,
    });
  }
  const untouched = existing.filter(({ id }) => !records.has(id));
  const excess = Math.max(0, untouched.length + records.size - mostAliases);
  return {
    records: [...records.values()],
    evictedIds: untouched
      .sort((a, b) => a.timesUsed - b.timesUsed || (a.lastUsedAt < b.lastUsedAt ? -1 : 1))
      .slice(0, excess)
      .map(({ id }) => id),
  };
}
