import type { Soles } from "#core/db/money/cents";
import { subtractSoles, sumSoles } from "#core/db/money/soles";
import type { CashMovement, CashShift } from "#core/db/records/cashShift";
import type { CustomerPayment } from "#core/db/records/customer";
import type { Sale } from "#core/db/records/sale";
import { type MethodAmounts, shiftPaymentSplit } from "#pos/sales/paymentSplitRules";

/** What a shift has taken so far, and what its drawer must hold. */
export type ShiftTotals = Required<
  Pick<
    CashShift,
    | "cashSales"
    | "yapeSales"
    | "cardSales"
    | "transferSales"
    | "creditSales"
    | "totalSales"
    | "salesCount"
    | "cashDeposits"
    | "cashWithdrawals"
    | "expectedCash"
    | "cashSalesUSD"
    | "expectedCashUSD"
  >
> & {
  /** What customers paid of their debts by Yape and by card, where anybody did. */
  readonly debtsPaid?: DigitalAmounts;
};

/** The totals of the wallet app and of the card terminal. */
export interface DigitalAmounts {
  readonly yape: Soles;
  readonly card: Soles;
}

/** What the wallet's app and the card terminal must say: sales, and debts that were paid there. */
export const expectedDigital = ({
  yapeSales = 0,
  cardSales = 0,
  debtsPaid,
}: Partial<ShiftTotals>): DigitalAmounts => ({
  yape: sumSoles([yapeSales, debtsPaid?.yape ?? 0]),
  card: sumSoles([cardSales, debtsPaid?.card ?? 0]),
});

export function paidDebtsOf(
  { tenantId }: Pick<CashShift, "tenantId">,
  paymentsOfShift: readonly CustomerPayment[],
): DigitalAmounts {
  const paidBy = (method: CustomerPayment["paymentMethod"]) =>
    sumSoles(
      paymentsOfShift
        .filter((paid) => paid.tenantId === tenantId && paid.paymentMethod === method)
        .map(({ amount }) => amount),
    );
  return { yape: paidBy("YAPE"), card: paidBy("CARD") };
}

/**
 * Works a shift out anew from its sales and movements. Money that it paid back for another shift's sale counts
 * against it, below zero if need be; the other shift keeps what it took.
 */
export function computeShiftTotals(
  shift: CashShift,
  sales: readonly Sale[],
  movements: readonly CashMovement[],
): ShiftTotals {
  const ofStore = sales.filter((sale) => sale.tenantId === shift.tenantId);
  const taken = ofStore.filter(
    (sale) => sale.shiftId === shift.id && (sale.status !== "CANCELLED" || sale.refundShiftId),
  );
  const refunded = ofStore.filter((sale) => sale.refundShiftId === shift.id);

  const takenAmounts = taken.map(amountsOfSale);
  const refundedAmounts = refunded.map(amountsOfSale);
  const net = (key: keyof SaleAmounts) =>
    subtractSoles(
      sumSoles(takenAmounts.map((amounts) => amounts[key])),
      sumSoles(refundedAmounts.map((amounts) => amounts[key])),
    );
  const moved = (type: CashMovement["type"]) =>
    sumSoles(
      movements
        .filter(({ tenantId, shiftId }) => tenantId === shift.tenantId && shiftId === shift.id)
        .filter((movement) => movement.type === type)
        .map(({ amount }) => amount),
    );

  const cashSales = net("CASH");
  const cashSalesUSD = net("cashUSD");
  const cashDeposits = moved("IN");
  const cashWithdrawals = moved("OUT");
  return {
    cashSales,
    yapeSales: net("YAPE"),
    cardSales: net("CARD"),
    transferSales: net("TRANSFER"),
    creditSales: net("CREDIT"),
    totalSales: net("total"),
    salesCount: taken.length,
    cashDeposits,
    cashWithdrawals,
    expectedCash: expectedInDrawer(shift.initialCash, cashSales, cashDeposits, cashWithdrawals),
    cashSalesUSD,
    expectedCashUSD: expectedInDrawer(
      shift.initialCashUSD,
      cashSalesUSD,
      shift.cashDepositsUSD,
      shift.cashWithdrawalsUSD,
    ),
  };
}

type SaleAmounts = MethodAmounts & { readonly cashUSD: number; readonly total: Soles };

function amountsOfSale(sale: Sale): SaleAmounts {
  const { pen, cashUSD } = shiftPaymentSplit(sale);
  return { ...pen, cashUSD, total: sale.totalAmount };
}

/** What the dollars taken in cash are worth in soles: whatever was sold and didn't come in by another way. */
export const dollarSalesInSoles = (sold: Partial<ShiftTotals>): Soles =>
  subtractSoles(
    sold.totalSales ?? 0,
    sumSoles([
      sold.cashSales ?? 0,
      sold.yapeSales ?? 0,
      sold.cardSales ?? 0,
      sold.transferSales ?? 0,
      sold.creditSales ?? 0,
    ]),
  );

/** What the drawer must hold by the shift's record. Very old ones may lack the sum. */
export const expectedCashOf = (shift: CashShift): Soles =>
  shift.expectedCash ??
  expectedInDrawer(shift.initialCash, shift.cashSales, shift.cashDeposits, shift.cashWithdrawals);

export const expectedInDrawer = (
  fund: Soles | undefined,
  sales: Soles | undefined,
  deposits: Soles | undefined,
  withdrawals: Soles | undefined,
): Soles => subtractSoles(sumSoles([fund ?? 0, sales ?? 0, deposits ?? 0]), withdrawals ?? 0);
