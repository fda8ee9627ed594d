import { loadExchanges } from "#cash/dollarChange";
import { changeIn } from "#cash/dollarChangeRules";
import { lateRefundTables, loadPaidAndPaidBack, withRightDrawer } from "#cash/refundDrawer";
import {
  betweenShifts,
  isRefundedBetweenShifts,
  refundBetweenShiftsId,
  refundMovement,
  undoneRefund,
} from "#cash/refundMovementRules";
import { arrivalNotes } from "#core/db/arrivedRecords";
import {
  type LateCorrection,
  lateCorrectionKeys,
  saleWithFields,
} from "#core/db/lateCorrectionNotes";
import type { LocalDatabase } from "#core/db/localDatabase";
import { sumSoles } from "#core/db/money/soles";
import type { CashMovement } from "#core/db/records/cashShift";
import type { Sale, SaleCancellation } from "#core/db/records/sale";
import type { AnyRecord } from "#core/db/secretFields";
import { takeBackStock } from "#stock/takenBackStock";
import { type DollarChange, saleChange } from "../paymentSplitRules";
import { paidByLabel } from "./correctionRules";
import { stockUnitsOfSale } from "./correctionSteps";
import { paidVoidTables, voidAbono } from "./paidVoids";

const tables = [
  ...new Set([...lateRefundTables, ...paidVoidTables, "saleItems", "products"] as const),
] as const satisfies readonly (keyof LocalDatabase)[];

/**
 * Two tills corrected one sale, and only one correction stands: takes back what the other one did to stock and drawers.
 * Each till does so for its own. What the shifts took is worked out anew afterwards. Answers how many it took back.
 */
export async function takeBackLateCorrections(db: LocalDatabase): Promise<number> {
  const keys = await db.appMeta.where("key").startsWith(lateCorrectionKeys).primaryKeys();
  for (const key of keys) {
    await db.transaction("rw", tables, async () => {
      const note = await db.appMeta.get(key);
      if (!note) return; // another window was faster
      if (await takeBack(db, JSON.parse(note.value))) await db.appMeta.delete(key);
    });
  }
  return keys.length;
}

/** False while a record of the void that stands is still on its way: another try will do. */
async function takeBack(db: LocalDatabase, correction: LateCorrection): Promise<boolean> {
  const stored = await db.sales.get(correction.saleId);
  if (!stored) return true;
  const stands = await withRightDrawer(db, stored);
  const before = saleWithFields(stands, correction.before);
  const made = await withRightDrawer(db, saleWithFields(stands, correction.made));
  if (made.status === "CANCELLED" && before.status !== "CANCELLED") {
    const refund = await db.cashMovements.get(refundBetweenShiftsId(stands.id));
    if (isRefundedBetweenShifts(stands) && !refund) return false;
    await takeBackVoid(db, made, stands);
    const isPaidByDrawer = made.refundShiftId !== betweenShifts;
    if (refund && (isPaidByDrawer || !isRefundedBetweenShifts(stands))) {
      await db.cashMovements.put(undoneRefund(refund));
    }
  }
  // The sale can stand in other shifts now than those that the correction named.
  await db.appMeta.bulkPut(arrivalNotes("sales", [made as unknown as AnyRecord]));
  return true;
}

async function takeBackVoid(db: LocalDatabase, sale: Sale, stands: Sale): Promise<void> {
  const { id, tenantId, cancelledAt = "" } = sale;
  const own = db.saleCancellations.where("saleId").equals(id);
  const cancellation = await own.and((one) => one.cancelledAt === cancelledAt).first();
  if (cancellation) await db.saleCancellations.delete(cancellation.id);
  await takeBackStock(db, tenantId, await stockUnitsOfSale(db, sale), cancelledAt);
  if (cancellation && (await voidAbono(db, sale, stands, cancellation))) return;
  if (payerOf(sale) === betweenShifts) return;
  // Of two voids that took the money out of one drawer, one came from afar: there nobody paid.
  const isPaidOnce = stands.status === "CANCELLED" && payerOf(stands) === payerOf(sale);
  if (isPaidOnce) await keepKnownPayment(db, sale, stands);
  else await notePayout(db, sale, cancellation);
}

/** Who knew of a corrected payment gave the money back as it had come. */
async function keepKnownPayment(db: LocalDatabase, sale: Sale, stands: Sale): Promise<void> {
  const [paid, paidBack] = await loadPaidAndPaidBack(db, [stands]);
  if (!paid || !paidBack || paidByLabel(paid) !== paidByLabel(sale)) return;
  const { currency, paymentMethod, payments, changePEN, changeUSD } = sale;
  await db.sales.update(sale.id, { currency, paymentMethod, payments, changePEN, changeUSD });
}

const payerOf = ({ shiftId, refundShiftId }: Sale) => refundShiftId ?? shiftId;

/** He got all of his dollars, and gave back the soles that he had got for some of them. */
const withChangeBack = (
  { amountUSD = 0, ...payout }: CashMovement,
  { PEN, USD }: DollarChange,
): CashMovement[] => [
  { ...payout, amountUSD: sumSoles([amountUSD, USD]) },
  { ...payout, id: `${payout.id}-change`, type: "IN", amount: PEN, reason: "DEVOLUCION_VUELTO" },
];

/**
 * The customer got the money twice: this drawer lacks it all the same, and the owner sees why. All devices that took it out
 * of this drawer write the same: it paid once.
 */
async function notePayout(
  db: LocalDatabase,
  sale: Sale,
  cancellation: SaleCancellation | undefined,
): Promise<void> {
  const shift = await db.cashShifts.get(sale.refundShiftId ?? sale.shiftId ?? "");
  if (!shift) return;
  const id = `payout-${sale.id}-${shift.id}`;
  if (await db.cashMovements.get(id)) return;
  const { cashierId, cashierName } = cancellation ?? shift;
  const payout = refundMovement(sale, {
    ...{ id, shiftId: shift.id, cashierId, cashierName },
    why: "otra caja ya la había anulado",
  });
  if (!payout) return;
  const allowed = { ...payout, authorizedBy: cancellation?.authorizedByName || cashierName };
  const change = saleChange(sale) > 0 && changeIn(await loadExchanges(db, sale.id));
  await db.cashMovements.bulkAdd(change ? withChangeBack(allowed, change) : [allowed]);
}
