import { moneyText } from "#core/db/money/soles";
import type { CashMovement, CashShift } from "#core/db/records/cashShift";
import type { SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { type ShiftPaymentSplit, shiftPaymentSplit } from "#pos/sales/paymentSplitRules";

/** In place of a shift's id: what moved while none was open. */
export const betweenShifts = "GENERAL";

const refundIds = "refund-";

/** Two devices that void one sale write the same movement, so that it counts once. */
export const refundBetweenShiftsId = (saleId: SaleId): string => refundIds + saleId;

/** Who allowed it stands in the void of its sale. */
export const isRefundMovement = ({ id }: CashMovement): boolean => id.startsWith(refundIds);

/** Cash that goes back to a customer while its drawer is closed: the next opening there expects that much less. */
export const refundBetweenShifts = (
  sale: Sale,
  { terminalId, cashierId, cashierName }: CashShift,
): CashMovement | null =>
  refundMovement(sale, {
    id: refundBetweenShiftsId(sale.id),
    shiftId: betweenShifts,
    ...(terminalId && { terminalId }),
    cashierId,
    cashierName,
    why: "anulada con la caja cerrada",
  });

/** Was cash given back so? */
export const isRefundedBetweenShifts = (sale: Sale): boolean =>
  sale.refundShiftId === betweenShifts && hasCash(shiftPaymentSplit(sale));

const undone = "-undone";

export const undoneRefundId = (saleId: SaleId): string => refundBetweenShiftsId(saleId) + undone;

export const saleOfRefund = ({ id }: CashMovement): SaleId =>
  id.slice(refundIds.length, id.endsWith(undone) ? -undone.length : undefined);

/** A drawer that was open gave the money back after all: the next opening expects it again. */
export const undoneRefund = (refund: CashMovement): CashMovement => ({
  ...refund,
  id: refund.id + undone,
  type: "IN",
  notes: `${refund.notes}, pero otra caja devolvió el dinero`,
});

export const hasCash = ({ pen, cashUSD }: ShiftPaymentSplit): boolean =>
  pen.CASH > 0 || cashUSD > 0;

type Refund = Pick<CashMovement, "id" | "shiftId" | "terminalId" | "cashierId" | "cashierName"> & {
  readonly why: string;
};

/** Null where the customer hadn't paid in cash. Who allowed it stands in the void. */
export function refundMovement(sale: Sale, { why, ...refund }: Refund): CashMovement | null {
  const split = shiftPaymentSplit(sale);
  if (!hasCash(split)) return null;
  const { pen, cashUSD } = split;
  const number = formatDocumentNumber(sale.series, sale.correlative);
  const dollars = cashUSD > 0 && ` (${moneyText(cashUSD, "$")})`;
  return {
    ...refund,
    tenantId: sale.tenantId,
    type: "OUT",
    amount: pen.CASH,
    ...(cashUSD > 0 && { amountUSD: cashUSD }),
    reason: "OTRO",
    notes: `Devolución de ${number}${dollars || ""}: ${why}`,
    authorizedBy: refund.cashierName,
    createdAt: sale.cancelledAt ?? sale.createdAt,
  };
}
