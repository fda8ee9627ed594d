import type { CashShift } from "#core/db/records/cashShift";
import type { IsoTime } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { shiftPaymentSplit } from "#pos/sales/paymentSplitRules";
import type { SeededRandom } from "./seededRandom";
import { totalsOf } from "./shifts";
import { limaMoment, type StorePast, type WorkingShift } from "./storePast";

const reasons = [
  "El cliente se equivocó de producto",
  "Se cobró dos veces",
  "Ya no quiso el pedido",
] as const;

/** Now and then a sale is taken back: one of this shift, or of the one before, and this drawer pays for it. */
export function cancelSale(working: WorkingShift): void {
  const { past, shift, day, closes, randomFor } = working;
  const random = randomFor("cancellations");
  if (!random.chance(0.03)) return;

  const previous = past.cashShifts.at(-1);
  const shiftOfSale = previous && random.chance(0.3) ? previous : shift;
  const available = totalsOf(working).expectedCash;
  const canBePaidBack = (sale: Sale) =>
    sale.status === "COMPLETED" &&
    sale.currency === "PEN" &&
    sale.paymentMethod !== "CREDIT" && // the debts are as they were planned
    shiftPaymentSplit(sale).pen.CASH <= available;
  const sale = random.pick(past.salesOfShift(shiftOfSale.id).filter(canBePaidBack));
  if (sale) takeBack(working, sale, limaMoment(day, closes - 40), random);
}

/** The administrator allows it, and the open drawer gives the money back. */
export function takeBack(
  { past, shift }: WorkingShift,
  sale: Sale,
  cancelledAt: IsoTime,
  random: SeededRandom,
): void {
  const { administrator } = past.store;
  past.putSale({
    ...sale,
    status: "CANCELLED",
    cancelledAt,
    ...(sale.shiftId !== shift.id && { refundShiftId: shift.id }),
  });
  past.saleCancellations.push({
    id: random.uuid(),
    saleId: sale.id,
    tenantId: sale.tenantId,
    shiftId: sale.shiftId,
    cashierId: shift.cashierId,
    cashierName: shift.cashierName,
    reason: random.pick(reasons),
    refundAmount: sale.totalAmount,
    paymentMethod: sale.paymentMethod,
    cancelledAt,
    authorizedByUserId: administrator.id,
    authorizedByName: administrator.name,
    ...(sale.documentType !== "NOTA_VENTA" && creditNoteOf(sale, past, shift)),
  });
}

/** In the series of the till that voids, numbered apart from what it sold. */
function creditNoteOf({ documentType }: Sale, past: StorePast, { terminalId }: CashShift) {
  const series = past.seriesOf(documentType, terminalId);
  const earlier = past.saleCancellations.filter((one) => one.creditNoteSeries === series);
  return {
    creditNoteSeries: series,
    creditNoteCorrelative: earlier.length + 1,
    creditNoteStatus: "ACEPTADO" as const,
  };
}
