import { subtractSoles, sumSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { PaymentMethod, Sale } from "#core/db/records/sale";
import {
  type ShiftPaymentSplit,
  shiftPaymentSplit,
  withSinglePaymentMethod,
} from "#pos/sales/paymentSplitRules";

// What a sale changes of its shift's record. `shiftTotalsRules` reckons the same anew from all sales, for whoever counts
// the drawer: what moves one must move the other.

export const shiftFieldByMethod = {
  CASH: "cashSales",
  YAPE: "yapeSales",
  CARD: "cardSales",
  TRANSFER: "transferSales",
  CREDIT: "creditSales",
} as const satisfies Record<PaymentMethod, keyof CashShift>;

/** The fields of a shift that its payments move. */
export type PaymentTotals = Required<
  Pick<
    CashShift,
    (typeof shiftFieldByMethod)[PaymentMethod] | "cashSalesUSD" | "expectedCash" | "expectedCashUSD"
  >
>;

type SalesTotals = PaymentTotals & Pick<CashShift, "totalSales" | "salesCount">;

export const addSaleToShiftTotals = (shift: CashShift, sale: Sale): SalesTotals => ({
  ...applyPaymentsToShift(shift, shiftPaymentSplit(sale), 1),
  totalSales: sumSoles([shift.totalSales, sale.totalAmount]),
  salesCount: shift.salesCount + 1,
});

/**
 * Takes a cancelled sale out of the shift whose drawer pays the money back. That can be a later one, which never
 * counted the sale: its totals then fall below 0, or its cashier would be charged with a shortage.
 */
export const removeSaleFromShift = (shift: CashShift, sale: Sale): SalesTotals => ({
  ...applyPaymentsToShift(shift, shiftPaymentSplit(sale), -1),
  totalSales: subtractSoles(shift.totalSales, sale.totalAmount),
  salesCount: shift.salesCount - (sale.shiftId === shift.id ? 1 : 0),
});

/**
 * Counts what a sale stands for in a shift, or no longer counts it: its payments where it was made, the same against the
 * shift that paid them back. One that its own shift paid back stands for nothing.
 */
export function bookSaleAsItStands(shift: CashShift, sale: Sale, sign: 1 | -1): CashShift {
  const isTakenHere = sale.shiftId === shift.id;
  if (isTakenHere && sale.status === "CANCELLED" && !sale.refundShiftId) return shift;
  const isAdded = isTakenHere === (sign === 1);
  const totals = isAdded ? addSaleToShiftTotals(shift, sale) : removeSaleFromShift(shift, sale);
  return { ...shift, ...totals, salesCount: shift.salesCount + (isTakenHere ? sign : 0) };
}

/** Moves a sale of the shift from the methods it was paid with to another one. */
export function rebookShiftPaymentMethod(
  shift: CashShift,
  sale: Sale,
  newMethod: PaymentMethod,
): PaymentTotals {
  const without = { ...shift, ...applyPaymentsToShift(shift, shiftPaymentSplit(sale), -1) };
  const repaid = withSinglePaymentMethod(sale, newMethod, "");
  return applyPaymentsToShift(without, shiftPaymentSplit(repaid), 1);
}

function applyPaymentsToShift(
  shift: CashShift,
  { pen, cashUSD }: ShiftPaymentSplit,
  sign: 1 | -1,
): PaymentTotals {
  const moved = (total: number | undefined, amount: number) =>
    sumSoles([total ?? 0, sign * amount]);
  return {
    cashSales: moved(shift.cashSales, pen.CASH),
    yapeSales: moved(shift.yapeSales, pen.YAPE),
    cardSales: moved(shift.cardSales, pen.CARD),
    transferSales: moved(shift.transferSales, pen.TRANSFER),
    creditSales: moved(shift.creditSales, pen.CREDIT),
    cashSalesUSD: moved(shift.cashSalesUSD, cashUSD),
    expectedCash: moved(shift.expectedCash ?? shift.initialCash, pen.CASH),
    expectedCashUSD: moved(shift.expectedCashUSD ?? shift.initialCashUSD, cashUSD),
  };
}
