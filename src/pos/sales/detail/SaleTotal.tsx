import { moneyText } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { isCancelled } from "../saleTextRules";

/** The amount in a list, struck through where the sale was taken back. */
export function SaleTotal({ sale }: { sale: Sale }) {
  const total = moneyText(sale.totalAmount);
  return <strong>{isCancelled(sale) ? <s>{total}</s> : total}</strong>;
}
