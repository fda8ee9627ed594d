import { paidAndPaidBack } from "#cash/voidedPaymentRules";
import { sumSoles } from "#core/db/money/soles";
import { shiftPaymentSplit } from "#pos/sales/paymentSplitRules";
import type { ShiftDetail } from "./shiftDetailRules";

/** What a drawer gave back in cash of what the shift had sold so, in each of its currencies. */
export function ownCashRefunds({ sales, paymentChanges }: ShiftDetail) {
  const splits = sales
    .flatMap((sale) => paidAndPaidBack(sale, paymentChanges))
    .filter((sale) => sale.status === "CANCELLED" && !sale.refundShiftId)
    .map(shiftPaymentSplit);
  return {
    "S/": sumSoles(splits.map(({ pen }) => pen.CASH)),
    $: sumSoles(splits.map(({ cashUSD }) => cashUSD)),
  };
}
