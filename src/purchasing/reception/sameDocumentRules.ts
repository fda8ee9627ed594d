import type { SupplierId } from "#core/db/records/ids";
import type { PurchaseReceipt } from "#core/db/records/purchase";
import { normalizeSupplierName, validRuc } from "../suppliers/supplierMatchRules";

interface NamedSupplier {
  readonly name: string;
  readonly supplierId?: SupplierId | undefined;
  readonly ruc?: string | undefined;
}

/** The receipt of a document that somebody is about to receive once more: same supplier, same number. */
export function findSameDocument(
  receipts: readonly PurchaseReceipt[],
  { name, supplierId, ruc }: NamedSupplier,
  invoiceNumber: string,
): PurchaseReceipt | undefined {
  const number = documentKey(invoiceNumber);
  const digits = validRuc(ruc);
  const supplier = normalizeSupplierName(name);
  return receipts.find(
    (receipt) =>
      documentKey(receipt.invoiceNumber) === number &&
      ((supplierId && receipt.supplierId === supplierId) ||
        (digits && receipt.supplierRuc === digits) ||
        normalizeSupplierName(receipt.supplierName) === supplier),
  );
}

/** "f001-000104" and "F001 104" are the same number. */
const documentKey = (number: string): string =>
  number
    .toUpperCase()
    .split(/[^A-Z0-9]+/)
    .filter(Boolean)
    .map((part) => part.replace(/^0+(?=\d)/, ""))
    .join("-");
