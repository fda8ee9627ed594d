import type { LocalDatabase } from "./localDatabase";
import type { Sale, SaleItem } from "./records/sale";

/** The lines of a sale. Those of old ones may lie only in their own table. */
export async function itemsOfSale(db: LocalDatabase, sale: Sale): Promise<readonly SaleItem[]> {
  if (sale.items?.length) return sale.items;
  return db.saleItems.where("saleId").equals(sale.id).toArray();
}
