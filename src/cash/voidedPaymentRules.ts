import type { PaymentMethodChange, Sale } from "#core/db/records/sale";
import { isPaidBy, paidByLabel, repaidSale } from "#pos/sales/corrections/correctionRules";
import { saleChange, shiftPaymentSplit } from "#pos/sales/paymentSplitRules";
import { betweenShifts } from "./refundMovementRules";

// Of a sale that one till voids while another one corrects how it was paid, the void stands whole: its record says what the
// customer got back. What he had paid is told by the corrections, which no device forgets.

/** The sale as it was paid in truth. The oldest correction comes first. */
export function asPaid(sale: Sale, corrections: readonly PaymentMethodChange[]): Sale {
  // What was paid of a fiado is in the customer's favour instead.
  if (sale.status !== "CANCELLED" || shiftPaymentSplit(sale).pen.CREDIT > 0) return sale;
  const paid = corrections.reduce((before, { saleId, previousMethod, newMethod }) => {
    const isNews = previousMethod === before.paymentMethod && !isPaidBy(before, newMethod);
    return saleId === sale.id && isNews ? repaidSale(before, newMethod, "") : before;
  }, sale);
  // Corrected, and corrected back: whoever voided it knew.
  const isSame = paidByLabel(paid) === paidByLabel(sale) && saleChange(paid) === saleChange(sale);
  return isSame ? sale : paid;
}

/** What the drawers count of a sale: as one, or what came in where it was sold apart from what went back. */
export function paidAndPaidBack(sale: Sale, corrections: readonly PaymentMethodChange[]): Sale[] {
  const paid = asPaid(sale, corrections);
  if (paid === sale) return [sale];
  const { shiftId, refundShiftId = shiftId ?? betweenShifts } = sale;
  return [
    { ...paid, refundShiftId: betweenShifts },
    { ...sale, shiftId: null, refundShiftId },
  ];
}
