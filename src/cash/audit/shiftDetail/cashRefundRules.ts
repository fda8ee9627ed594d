import { sumSoles } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { shiftPaymentSplit } from "#pos/sales/paymentSplitRules";

/** What a drawer gave back in cash of the shift's own sales, in each of its currencies. */
export function ownCashRefunds(salesOfShift: readonly Sale[]) {
  const splits = salesOfShift
    .filter((sale) => sale.status === "CANCELLED" && !sale.refundShiftId)
    .map(shiftPaymentSplit);
  return {
    "S/": sumSoles(splits.map(({ pen }) => pen.CASH)),
    $: sumSoles(splits.map(({ cashUSD }) => cashUSD)),
  };
}
