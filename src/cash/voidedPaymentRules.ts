import type { CashMovement } from "#core/db/records/cashShift";
import type { SaleId } from "#core/db/records/ids";
import type { PaymentMethodChange, Sale } from "#core/db/records/sale";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { isPaidBy, paidByLabel, repaidSale } from "#pos/sales/corrections/correctionRules";
import { shiftPaymentSplit } from "#pos/sales/paymentSplitRules";
import { betweenShifts } from "./refundMovementRules";

// Of a sale that one till voids while another one corrects how it was paid, the void stands whole: its record says what the
// customer got back. What he had paid is told by the corrections, which no device forgets.

/** The sale as it was paid in truth. The oldest correction comes first. */
export function asPaid(sale: Sale, corrections: readonly PaymentMethodChange[]): Sale {
  // What was paid of a fiado is in the customer's favour instead.
  if (sale.status !== "CANCELLED" || shiftPaymentSplit(sale).pen.CREDIT > 0) return sale;
  return corrections.reduce((paid, { saleId, previousMethod, newMethod }) => {
    const isNews = previousMethod === paid.paymentMethod && !isPaidBy(paid, newMethod);
    return saleId === sale.id && isNews ? repaidSale(paid, newMethod, "") : paid;
  }, sale);
}

export const paidBackSameWayId = (saleId: SaleId): string => `same-way-${saleId}`;

/**
 * The drawer that pays by the void that stands gave the money back as it had come: its own till had voided the sale, too. A
 * movement of S/ 0.00 tells all devices.
 */
export const paidBackSameWay = (
  sale: Sale,
  drawer: Pick<CashMovement, "shiftId" | "cashierId" | "cashierName">,
): CashMovement => ({
  ...drawer,
  id: paidBackSameWayId(sale.id),
  tenantId: sale.tenantId,
  type: "IN",
  amount: 0,
  reason: "OTRO",
  notes: `${formatDocumentNumber(sale.series, sale.correlative)} se devolvió por ${paidByLabel(sale)}, como se pagó`,
  authorizedBy: drawer.cashierName,
  createdAt: sale.cancelledAt ?? sale.createdAt,
});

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
