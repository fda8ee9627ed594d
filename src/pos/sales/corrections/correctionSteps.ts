import { settleDollarChange } from "#cash/dollarChange";
import { bookSale } from "#cash/saleBooking";
import { affectsStock, stockUnitsOf } from "#catalog/saleLineRules";
import { itemsOfSale } from "#core/db/itemsOfSale";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { IsoTime, ProductId, SaleId, TenantId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { addUnits } from "#core/db/stockMoveRules";
import {
  ensureCreditOpeningBalance,
  loadCustomerLedger,
  refreshCustomerBalance,
} from "#customers/ledger/customerLedger";
import { saleCreditAmount } from "#customers/ledger/ledgerRules";

// What corrections do inside their transaction.

/** The sale as it is now: another window may have been faster. */
export async function loadActiveSale(
  db: LocalDatabase,
  saleId: SaleId,
  tenantId: TenantId,
): Promise<Sale> {
  const sale = await db.sales.get(saleId);
  if (sale?.tenantId !== tenantId) throw new Error("La venta no existe");
  if (sale.status === "CANCELLED") throw new Error("La venta ya fue anulada");
  return sale;
}

/** What was paid of a debt already is in the books as such: it can't come in a second time as the sale's money. */
export async function checkDebtIsOpen(db: LocalDatabase, sale: Sale): Promise<void> {
  const { tenantId, customerId } = sale;
  const onCredit = saleCreditAmount(sale);
  const customer = customerId && onCredit > 0 ? await db.customers.get(customerId) : undefined;
  if (customer?.tenantId !== tenantId) return;
  const { ledger } = await loadCustomerLedger(db, tenantId, customer.id);
  if (ledger.balance >= onCredit) return;
  throw new Error(
    `${customer.name} ya pagó este fiado o una parte: cobra lo que falta como abono en Fiados.`,
  );
}

/** How much of each product the sale took out of stock. */
export async function stockUnitsOfSale(
  db: LocalDatabase,
  sale: Sale,
): Promise<Record<ProductId, number>> {
  const items = await itemsOfSale(db, sale);
  const units: Record<ProductId, number> = {};
  for (const item of items.filter(affectsStock)) {
    units[item.productId] = addUnits(units[item.productId], stockUnitsOf(item));
  }
  return units;
}

/**
 * Stores the corrected sale, what its shifts took, and what its customer owes without the credit that he took by it. A
 * customer who isn't here keeps nobody from a correction.
 */
export async function storeCorrectedSale(
  db: LocalDatabase,
  sale: Sale,
  corrected: Sale,
  now: IsoTime,
): Promise<void> {
  await bookSale(db, corrected, sale);
  await settleDollarChange(db, corrected, now);
  const { tenantId, customerId } = sale;
  const customer =
    customerId && saleCreditAmount(sale) > 0 ? await db.customers.get(customerId) : undefined;
  if (customer?.tenantId !== tenantId) {
    await db.sales.put(corrected);
    return;
  }
  await ensureCreditOpeningBalance(db, tenantId, customer.id, now);
  await db.sales.put(corrected);
  await refreshCustomerBalance(db, tenantId, customer.id, now);
}
