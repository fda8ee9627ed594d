import { bookSaleAsItStands } from "#cash/shiftBookingRules";
import {
  type LateCorrection,
  lateCorrectionKeys,
  saleWithFields,
} from "#core/db/lateCorrectionNotes";
import type { LocalDatabase } from "#core/db/localDatabase";
import { subtractSoles, sumSoles } from "#core/db/money/soles";
import type { Sale, SaleCancellation } from "#core/db/records/sale";
import { generateUuid } from "#core/uuid";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { takeBackStock } from "#stock/takenBackStock";
import { shiftPaymentSplit } from "../paymentSplitRules";
import { stockUnitsOfSale } from "./correctionSteps";

const tables = [
  "appMeta",
  "sales",
  "saleItems",
  "saleCancellations",
  "products",
  "cashShifts",
  "cashMovements",
] as const satisfies readonly (keyof LocalDatabase)[];

/**
 * Two tills corrected one sale, and only one correction stands: takes back what the other one did to stock and drawers.
 * Each till does so for its own, and for a corrected payment whoever voided the sale. Answers how many it took back.
 */
export async function takeBackLateCorrections(db: LocalDatabase): Promise<number> {
  const keys = await db.appMeta.where("key").startsWith(lateCorrectionKeys).primaryKeys();
  for (const key of keys) {
    await db.transaction("rw", tables, async () => {
      const note = await db.appMeta.get(key);
      if (!note) return; // another window was faster
      await takeBack(db, JSON.parse(note.value));
      await db.appMeta.delete(key);
    });
  }
  return keys.length;
}

async function takeBack(db: LocalDatabase, correction: LateCorrection): Promise<void> {
  const stored = await db.sales.get(correction.saleId);
  if (!stored) return;
  const before = saleWithFields(stored, correction.before);
  const made = saleWithFields(stored, correction.made);
  await book(db, made, -1);
  await book(db, before, 1);
  if (made.status === "CANCELLED" && before.status !== "CANCELLED") await takeBackVoid(db, made);
}

/** Counts the sale, or no longer counts it, in the shifts that it concerns. */
async function book(db: LocalDatabase, sale: Sale, sign: 1 | -1): Promise<void> {
  const shiftIds = [sale.shiftId, sale.refundShiftId].flatMap((id) => id ?? []);
  const shifts = (await db.cashShifts.bulkGet(shiftIds)).flatMap((shift) => shift ?? []);
  await db.cashShifts.bulkPut(
    shifts.map((shift) => ({ ...shift, ...bookSaleAsItStands(shift, sale, sign) })),
  );
}

async function takeBackVoid(db: LocalDatabase, sale: Sale): Promise<void> {
  const { id, tenantId, cancelledAt = "" } = sale;
  const own = db.saleCancellations.where("saleId").equals(id);
  const cancellation = await own.and((one) => one.cancelledAt === cancelledAt).first();
  if (cancellation) await db.saleCancellations.delete(cancellation.id);
  await takeBackStock(db, tenantId, await stockUnitsOfSale(db, sale), cancelledAt);
  await bookPayout(db, sale, cancellation);
}

/** The customer got the money twice: this drawer lacks it all the same, and the owner sees why. */
async function bookPayout(
  db: LocalDatabase,
  sale: Sale,
  cancellation: SaleCancellation | undefined,
): Promise<void> {
  const shift = await db.cashShifts.get(sale.refundShiftId ?? sale.shiftId ?? "");
  if (!shift) return;
  const { pen, cashUSD } = shiftPaymentSplit(sale);
  await db.cashShifts.put({
    ...shift,
    cashWithdrawals: sumSoles([shift.cashWithdrawals ?? 0, pen.CASH]),
    expectedCash: subtractSoles(shift.expectedCash, pen.CASH),
    cashWithdrawalsUSD: sumSoles([shift.cashWithdrawalsUSD ?? 0, cashUSD]),
    expectedCashUSD: subtractSoles(shift.expectedCashUSD, cashUSD),
  });
  if (pen.CASH <= 0) return;

  const { cashierId, cashierName } = cancellation ?? shift;
  const number = formatDocumentNumber(sale.series, sale.correlative);
  await db.cashMovements.add({
    id: generateUuid(),
    tenantId: sale.tenantId,
    shiftId: shift.id,
    cashierId,
    cashierName,
    type: "OUT",
    amount: pen.CASH,
    reason: "OTRO",
    notes: `Devolución de ${number}: otra caja ya la había anulado`,
    authorizedBy: cashierName, // nobody allowed to pay twice
    createdAt: sale.cancelledAt ?? new Date().toISOString(),
  });
}
