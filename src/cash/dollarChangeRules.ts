import type { CashMovement } from "#core/db/records/cashShift";
import type { IsoTime, SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { coinsForDollars, type DollarChange, saleChange } from "#pos/sales/paymentSplitRules";

// A sale's record tells of its change in dollars. Two movements beside it make soles of that: every till knows how to add
// those up.

export const isDollarChange = ({ reason }: Pick<CashMovement, "reason">): boolean =>
  reason === "VUELTO_DOLARES";

const allIds = "dollar-change-";

/** How the ids of a sale's begin. */
export const dollarChangeIds = (saleId: SaleId): string => `${allIds}${saleId}-`;

/** Where soles and dollars change places, and who answers for it. */
export type ExchangingDrawer = Pick<
  CashMovement,
  "shiftId" | "terminalId" | "cashierId" | "cashierName"
>;

/** Soles out and dollars in, or the way back. */
export function exchangeMovements(
  sale: Sale,
  change: DollarChange,
  drawer: ExchangingDrawer,
  /** Each drawer counts its own steps: whatever two devices do, they write the same. */
  { step, isBack, at }: { readonly step: number; readonly isBack: boolean; readonly at: IsoTime },
): CashMovement[] {
  const id = `${dollarChangeIds(sale.id)}${drawer.shiftId}-${step}`;
  const number = formatDocumentNumber(sale.series, sale.correlative);
  const movement = {
    ...drawer,
    tenantId: sale.tenantId,
    reason: "VUELTO_DOLARES",
    notes: isBack ? `Vuelto devuelto de ${number}` : `Vuelto de ${number}`,
    authorizedBy: drawer.cashierName,
    createdAt: at,
  } as const;
  return [
    { ...movement, id: `${id}-PEN`, type: isBack ? "IN" : "OUT", amount: change.PEN },
    {
      ...movement,
      id: `${id}-USD`,
      type: isBack ? "OUT" : "IN",
      amount: 0,
      amountUSD: change.USD,
    },
  ];
}

/** What was given; null where none was in soles, or not all of it has arrived yet. */
export function changeIn(movements: readonly CashMovement[]): DollarChange | null {
  const USD = movements.find(({ amountUSD }) => amountUSD)?.amountUSD;
  const PEN = movements.find(({ amountUSD }) => !amountUSD)?.amount;
  return USD === undefined || PEN === undefined ? null : { PEN, USD };
}

/** How often the change of a sale must have been given in a drawer: once, never, or once taken back. */
export function changeGivenBy(shiftId: CashMovement["shiftId"], sale: Sale): number {
  if (saleChange(sale) <= 0) return 0; // its payment was corrected: it was never paid so
  const { refundShiftId = sale.shiftId, status } = sale;
  const given = shiftId === sale.shiftId ? 1 : 0;
  return status === "CANCELLED" && shiftId === refundShiftId ? given - 1 : given;
}

/** How often these movements say that it was. */
export function changeGivenIn(
  movements: readonly CashMovement[],
  shiftId: CashMovement["shiftId"],
): { readonly times: number; readonly steps: number } {
  const inDollars = movements.filter((one) => one.shiftId === shiftId && one.amountUSD);
  const times = inDollars.reduce((sum, { type }) => sum + (type === "IN" ? 1 : -1), 0);
  return { times, steps: inDollars.length };
}

/** The sale whose change a movement is. */
export const saleOfChange = ({ id, shiftId }: CashMovement): SaleId =>
  id.slice(allIds.length, id.lastIndexOf(`-${shiftId}-`));

/**
 * Sets apart what was only exchanged. Soles for which not as many dollars came were taken out, whatever their movement
 * says.
 */
export function splitExchanges(movements: readonly CashMovement[], sales: readonly Sale[]) {
  const exchanged = new Set<CashMovement>();
  for (const soles of movements.filter((one) => isDollarChange(one) && !one.amountUSD)) {
    const dollars = movements.find(({ id }) => id === soles.id.replace(/PEN$/, "USD"));
    const sale = sales.find(({ id }) => id === saleOfChange(soles));
    const isEven =
      sale &&
      dollars &&
      dollars.type !== soles.type &&
      soles.amount === coinsForDollars(dollars.amountUSD ?? 0, sale.exchangeRate);
    if (isEven) exchanged.add(soles).add(dollars);
  }
  return {
    exchanged: [...exchanged],
    moved: movements.filter((movement) => !exchanged.has(movement)),
  };
}
