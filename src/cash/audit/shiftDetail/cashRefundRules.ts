import { sumSoles } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import { shiftPaymentSplit } from "#pos/sales/paymentSplitRules";

/** What a drawer gave back in cash for these sales, in each of its currencies. */
export function cashRefundsOf(refundedSales: readonly Sale[]) {
  const splits = refundedSales.map(shiftPaymentSplit);
  return {
    "S/": sumSoles(splits.map(({ pen }) => pen.CASH)),
    $: sumSoles(splits.map(({ cashUSD }) => cashUSD)),
  };
}
