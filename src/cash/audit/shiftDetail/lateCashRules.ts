import { isRounding, oddCashOf } from "#cash/roundingRules";
import { shiftFiguresOf } from "#cash/shiftFigureRules";
import type { KnownShift } from "#cash/shiftTotalsRules";
import { divideSoles, subtractSoles, sumSoles } from "#core/db/money/soles";
import type { CashMovement, CashShift } from "#core/db/records/cashShift";
import type { PaymentMethodChange, Sale } from "#core/db/records/sale";
import {
  asPaidInDollars,
  isDollarsToSoles,
  shiftPaymentSplit,
  withSinglePaymentMethod,
} from "#pos/sales/paymentSplitRules";
import type { ShiftDetail } from "./shiftDetailRules";

interface LateCash {
  readonly symbol: "S/" | "$";
  /** Below zero where it left the drawer. */
  readonly amount: number;
  /** Those that brought it; none where they don't add up to it. */
  readonly sales: readonly Sale[];
}

/**
 * Cash that came into a shift, or left it, after its drawer was counted. What another drawer paid back isn't in there,
 * and payments that were corrected since have alerts of their own.
 */
export function lateCashOf(shift: KnownShift, detail: ShiftDetail): LateCash[] {
  const { PEN, USD } = shiftFiguresOf(shift);
  const drawers = [
    { symbol: "S/", drawer: PEN, cashOf: (sale: Sale) => shiftPaymentSplit(sale).pen.CASH },
    { symbol: "$", drawer: USD, cashOf: (sale: Sale) => shiftPaymentSplit(sale).cashUSD },
  ] as const;
  return drawers.flatMap(({ symbol, drawer, cashOf }) => {
    if (drawer.corrected === 0) return [];
    const came = -sumSoles([
      drawer.corrected,
      changedAfterClose(shift, detail, cashOf),
      ...exchangedBack(shift, detail).map((one) => amountIn(one, symbol)),
    ]);
    const uncounted = uncountedOf(came, drawer.difference ?? 0);
    const sales = latestWorth(detail.sales, came, cashOf);
    const oddCash = symbol === "S/" ? oddCashOf(shift, sales, []) : undefined;
    if (uncounted === 0 || isRounding(-uncounted, oddCash)) return [];
    // The céntimos that the count was off are those of other payments.
    const amount = isRounding(drawer.difference, drawer.oddCash) ? came : uncounted;
    return { symbol, amount, sales };
  });
}

type CashOf = (sale: Sale) => number;

/** What corrected payments did to the cash of a closed shift. */
function changedAfterClose(
  { closedAt }: CashShift,
  { sales, paymentChanges }: ShiftDetail,
  cashOf: CashOf,
): number {
  const late = paymentChanges.filter(({ changedAt }) => changedAt > (closedAt ?? ""));
  const changes = sales.map((sale) => {
    const ofSale = late.filter(({ saleId }) => saleId === sale.id);
    return subtractSoles(cashOf(sale), cashOf(ofSale.reduceRight(withFormerCash, sale)));
  });
  return sumSoles(changes);
}

/** The sale with the cash that it had brought before that correction. */
function withFormerCash(sale: Sale, change: PaymentMethodChange): Sale {
  const { previousMethod, previousCash = 0 } = change;
  if (isDollarsToSoles(change)) return asPaidInDollars(sale);
  if (previousMethod !== "MIXED") return withSinglePaymentMethod(sale, previousMethod, "");
  const amount =
    sale.currency === "USD" ? divideSoles(previousCash, sale.exchangeRate || 1) : previousCash;
  return { ...sale, payments: [{ id: "", method: "CASH", amount }], changePEN: 0, changeUSD: 0 };
}

/** The change of a corrected payment went back with it. */
const exchangedBack = ({ closedAt }: CashShift, { exchanged }: ShiftDetail) =>
  exchanged.filter(({ createdAt }) => createdAt > (closedAt ?? ""));

function amountIn({ type, amount, amountUSD = 0 }: CashMovement, symbol: string): number {
  const moved = symbol === "$" ? amountUSD : amount;
  return type === "IN" ? moved : -moved;
}

/** What the count found too much, or lacking, was that very cash. */
function uncountedOf(late: number, difference: number): number {
  if (Math.sign(late) !== Math.sign(difference)) return late;
  return Math.abs(difference) >= Math.abs(late) ? 0 : subtractSoles(late, difference);
}

/** The last cash sales that make up this amount: a till sends its sales in their order. None where it doesn't add up. */
function latestWorth(sales: readonly Sale[], amount: number, cashOf: CashOf): readonly Sale[] {
  const paidInCash = sales.filter((sale) => sale.status !== "CANCELLED" && cashOf(sale) > 0);
  const first = paidInCash.findLastIndex(
    (_sale, index) => sumSoles(paidInCash.slice(index).map(cashOf)) >= amount,
  );
  const latest = first < 0 ? [] : paidInCash.slice(first);
  return sumSoles(latest.map(cashOf)) === amount ? latest : [];
}
