import { serviceRegistry } from "#app/serviceRegistry";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { Sale } from "#core/db/records/sale";

/** The sale as it is by now: its document may be signed and accepted while the receipt is open. */
export function useStoredSale(sale: Sale): Sale {
  const [stored] = useLiveQuery(() => serviceRegistry.sales.findSales([sale.id]), [sale.id]) ?? [];
  return stored?.id === sale.id ? { ...stored, items: sale.items } : sale;
}
