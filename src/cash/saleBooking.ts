import type { LocalDatabase } from "#core/db/localDatabase";
import type { Sale } from "#core/db/records/sale";
import { bookIntoShift } from "./shiftTotalsRules";

/**
 * Books a sale into the shifts that took its money or paid it back; a corrected one comes with what it was `before`. The
 * transaction around it covers `cashShifts`. A sale is never lost for want of its shift: it is then not booked.
 */
export async function bookSale(db: LocalDatabase, sale: Sale, before?: Sale): Promise<void> {
  const ids = [sale.shiftId, sale.refundShiftId].flatMap((id) => id ?? []);
  const stored = await db.cashShifts.bulkGet(ids);
  const shifts = stored.flatMap((shift) => (shift?.tenantId === sale.tenantId ? shift : []));
  const was = before ? [before] : [];
  await db.cashShifts.bulkPut(
    shifts.map((shift) => bookIntoShift(shift, { sales: [sale] }, { sales: was })),
  );
}
