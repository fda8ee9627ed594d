/*
 * Attaches a supplier's invoice to a receipt that was stored without one. The entered fields are
 * checked first; then one read-write transaction loads the receipt, settles which RUC counts,
 * takes off what the same document already put on other receipts, and writes the receipt back with
 * its invoice. A problem found on the way is thrown as an Error with a Spanish sentence, before
 * anything is written.
 */
import { limaDate } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { Soles } from "#core/db/money/cents";
import { moneyText, subtractSoles, sumSoles } from "#core/db/money/soles";
import type { TenantId } from "#core/db/records/ids";
import type { SupplierInvoice } from "#core/db/records/purchase";
import { readReceipts } from "../readReceipts";
import { isOfDocument } from "../reception/sameDocumentRules";
import { documentDateError, hasInvoice, invoiceOf, isInvoiceNumber } from "../supplierInvoiceRules";
import { isRucOf, validRuc } from "../suppliers/supplierMatchRules";

/** A factura as it is printed. */
export interface EnteredInvoice {
  readonly number: string;
  /** YYYY-MM-DD */
  readonly date: string;
  readonly total: Soles;
  readonly igv?: Soles | undefined;
  readonly supplierRuc?: string | undefined;
}

/**
 * Goods that came without their factura get it: stock and costs stay. One that covers several deliveries is entered whole
 * for each of them, and counts once. Answers the sentence that tells people so.
 */
export async function addSupplierInvoice(
  db: LocalDatabase,
  receiptId: string,
  storeId: TenantId,
  entered: EnteredInvoice,
): Promise<string> {
  const now = new Date().toISOString();
  const number = entered.number.trim().toUpperCase();
  const problem = enteredInvoiceError(entered, limaDate(now));
  if (problem) throw new Error(problem);

  const { purchaseReceipts, suppliers } = db;
  // Read before the transaction, whose scope names just purchaseReceipts and suppliers: Dexie
  // refuses a table outside that scope.
  const store = await db.tenants.get(storeId);
  return db.transaction("rw", purchaseReceipts, suppliers, async () => {
    const receipt = await purchaseReceipts.get(receiptId);
    // Also catches an id that finds no receipt, since its tenantId is then undefined.
    if (receipt?.tenantId !== storeId) throw new Error("Esta compra no es de esta tienda.");
    if (hasInvoice(receipt)) {
      throw new Error(`Esta compra ya tiene la factura ${invoiceOf(receipt).number}.`);
    }
    const { supplierName: name, supplierId, supplierRuc } = receipt;
    const listed = await suppliers.get(supplierId ?? "");
    // In order of preference: the receipt's own RUC, the typed one, the one in the supplier list.
    // The store's own RUC is passed over, so the next candidate gets its turn.
    const ruc = [supplierRuc, entered.supplierRuc, listed?.ruc]
      .map(validRuc)
      .find((known) => known && !isRucOf(store, known));
    if (!ruc) throw new Error(`Falta el RUC de ${name}: escríbelo en Proveedores.`);

    const receipts = await readReceipts(db, storeId);
    const others = receipts.filter(isOfDocument({ name, supplierId, ruc }, number)).map(invoiceOf);
    // Each receipt stores only what the others don't have yet. A factura of 100 for two deliveries
    // puts 100 on the first and 0 on the second, so the sum stays 100.
    const total = subtractSoles(entered.total, sumSoles(others.map((other) => other.total)));
    if (total < 0) {
      // Gives back the sum of the others: with 80 entered and 100 known, total is -20, and 80 -
      // (-20) is 100.
      const known = moneyText(subtractSoles(entered.total, total));
      throw new Error(`De la factura ${number} ya entraron ${known}: escribe su total completo.`);
    }
    const [known] = others;
    // The IGV goes in only when no other receipt has this document, or it would count twice. A
    // repeat that adds nothing keeps the first entry's enteredAt; one that raises the total, say
    // from 100 to 120, stores 20 with the present time.
    const invoice: SupplierInvoice = {
      ...{ number, date: entered.date, total },
      ...(entered.igv !== undefined && !known && { igv: entered.igv }),
      ...(ruc !== supplierRuc && { ruc }),
      enteredAt: (total === 0 && known?.enteredAt) || now,
    };
    await purchaseReceipts.put({ ...receipt, invoice });
    return `Factura ${number} agregada a la compra ${receipt.invoiceNumber}. El stock no cambia.`;
  });
}

function enteredInvoiceError({ number, date, total }: EnteredInvoice, today: string) {
  if (!isInvoiceNumber(number)) return "Escribe el número de la factura, por ejemplo F001-000104.";
  // Written as a negation so that NaN is refused too.
  if (!(total > 0)) return "Escribe el total de la factura.";
  return documentDateError(date, today);
}
