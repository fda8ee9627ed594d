import { limaDate, limaHour } from "#core/calendar";
import { type Cents, toCentsOrZero } from "#core/db/money/cents";
import type { PaymentMethod, Sale } from "#core/db/records/sale";
import { salePaymentLines } from "#pos/sales/paymentSplitRules";
import { saleTaxBreakdown } from "#pos/sales/saleTaxRules";

/** When a sale was made, and what it came to. */
export interface SaleBasics {
  readonly day: string;
  readonly hour: number;
  readonly total: Cents;
}

/** All that a sale adds to the sums of a report. */
export interface SaleFigures extends SaleBasics {
  readonly base: Cents;
  readonly igv: Cents;
  readonly payments: readonly { readonly method: PaymentMethod; readonly amount: Cents }[];
}

export const saleBasics = remembered<SaleBasics>(({ createdAt, totalAmount }) => ({
  day: limaDate(createdAt),
  hour: limaHour(createdAt),
  total: toCentsOrZero(totalAmount),
}));

export const saleFigures = remembered<SaleFigures>((sale) => {
  const { base, igv } = saleTaxBreakdown(sale);
  return {
    ...saleBasics(sale),
    base: toCentsOrZero(base),
    igv: toCentsOrZero(igv),
    payments: salePaymentLines(sale).map(({ method, amount }) => ({
      method,
      amount: toCentsOrZero(amount),
    })),
  };
});

/** A sale that changes becomes another object, so what was worked out holds as long as the object does. */
function remembered<Result>(workOut: (sale: Sale) => Result): (sale: Sale) => Result {
  const known = new WeakMap<Sale, Result>();
  return (sale) => {
    const result = known.get(sale) ?? workOut(sale);
    known.set(sale, result);
    return result;
  };
}
