import type { IsoTime, SupplierId, TenantId } from "#core/db/records/ids";
import type { Supplier } from "#core/db/records/supplier";
import { newSupplier } from "./supplierInputRules";
import {
  findMatchingSupplier,
  normalizeSupplierName,
  supplierIdFor,
  supplierMatchKey,
  validRuc,
} from "./supplierMatchRules";

/** What a purchase receipt says about who sold the goods. */
export interface ReceiptSupplier {
  readonly id: string;
  readonly tenantId: TenantId;
  readonly createdAt: IsoTime;
  readonly supplierId?: SupplierId | null;
  readonly supplierName?: string;
  readonly supplierRuc?: string;
}

/** The suppliers that receipts name and that the directory lacks. */
export function seedSuppliersFromReceipts(
  businessId: TenantId,
  receipts: readonly ReceiptSupplier[],
  existing: readonly Supplier[],
): Supplier[] {
  const inOrder = [...receipts].sort(
    (a, b) => compareTexts(a.createdAt, b.createdAt) || compareTexts(a.id, b.id),
  );
  // Those with a RUC first: the others then match by name, and nobody is there twice.
  const withRuc = inOrder.filter(({ supplierRuc }) => validRuc(supplierRuc));
  const withoutRuc = inOrder.filter(({ supplierRuc }) => !validRuc(supplierRuc));

  const seeded: Supplier[] = [];
  const knownIds = new Set(existing.map(({ id }) => id));
  const settledKeys = new Set<string>();
  for (const { supplierId, supplierName, supplierRuc, createdAt } of [...withRuc, ...withoutRuc]) {
    const legalName = supplierName?.trim() ?? "";
    const ruc = validRuc(supplierRuc);
    const key = supplierMatchKey(legalName, ruc);
    if (settledKeys.has(key) || !normalizeSupplierName(legalName)) continue;
    // Who was once named with a RUC is also meant where only the name stands, whatever he is called today.
    settledKeys.add(key).add(supplierMatchKey(legalName, undefined));

    const id = supplierIdFor(businessId, key);
    // A renamed supplier keeps its id: every new device reads old receipts, and mustn't bring the old name back.
    const isKnown = knownIds.has(id) || (supplierId && knownIds.has(supplierId));
    if (isKnown || findMatchingSupplier([...existing, ...seeded], legalName, ruc)) continue;
    knownIds.add(id);
    seeded.push(newSupplier(id, businessId, { legalName, ruc }, createdAt));
  }
  return seeded;
}

const compareTexts = (a: string, b: string): number => (a === b ? 0 : a < b ? -1 : 1);
