import type { LocalDatabase } from "#core/db/localDatabase";
import { sumSoles } from "#core/db/money/soles";
import type { CashMovement } from "#core/db/records/cashShift";
import type { IsoTime, SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { dollarChangeOf } from "#pos/sales/paymentSplitRules";
import {
  changeGivenBy,
  changeGivenIn,
  changeIn,
  dollarChangeIds,
  type ExchangingDrawer,
  exchangeMovements,
} from "./dollarChangeRules";
import { findHolder, loadPaidAndPaidBack } from "./refundDrawer";
import { betweenShifts, undoneRefundId } from "./refundMovementRules";
import { bookIntoShift } from "./shiftTotalsRules";

// Both run in a transaction that covers `cashShifts` and `cashMovements`.

/** The drawer of a new sale gives soles for the dollars that it got too much. */
export async function giveDollarChange(db: LocalDatabase, sale: Sale): Promise<void> {
  const change = dollarChangeOf(sale);
  const drawer = change && sale.shiftId && (await findDrawer(db, sale, sale.shiftId));
  if (!drawer) return;
  const first = { step: 1, isBack: false, at: sale.createdAt };
  await book(db, exchangeMovements(sale, change, drawer, first));
}

/**
 * Once a sale was voided or its payment corrected, dollars and soles go back in the drawer that pays, and in no other.
 * Where tills of before left that out, or two devices disagreed, it is put right when their records arrive.
 */
export async function settleDollarChange(db: LocalDatabase, sale: Sale, now: IsoTime) {
  const known = await loadExchanges(db, sale.id);
  const change = changeIn(known);
  if (!change) return;
  const { shiftId, refundShiftId } = sale;
  const counted = await loadPaidAndPaidBack(db, [sale]);
  const drawers = new Set([shiftId, refundShiftId, ...known.map((one) => one.shiftId)]);
  for (const id of drawers) {
    const drawer = id && (await findDrawer(db, sale, id));
    if (!drawer) continue;
    const given = counted.map((one) => changeGivenBy(id, one));
    const wanted = (await isPaidElsewhere(db, sale, id)) ? 0 : sumSoles(given);
    const { times, steps } = changeGivenIn(known, id);
    if (times === wanted) continue;
    const next = { step: steps + 1, isBack: wanted < times, at: sale.cancelledAt ?? now };
    await book(db, exchangeMovements(sale, change, drawer, next));
  }
}

/** All that made soles of a sale's change, and dollars of those again. */
export const loadExchanges = (db: LocalDatabase, saleId: SaleId): Promise<CashMovement[]> =>
  db.cashMovements.where(":id").startsWith(dollarChangeIds(saleId)).toArray();

/** An open drawer gave the money back after all, though the sale says that none was open. */
const isPaidElsewhere = async (db: LocalDatabase, { id }: Sale, drawer: string) =>
  drawer === betweenShifts && (await db.cashMovements.get(undoneRefundId(id))) !== undefined;

async function findDrawer(
  db: LocalDatabase,
  sale: Sale,
  id: CashMovement["shiftId"],
): Promise<ExchangingDrawer | undefined> {
  const shift =
    id === betweenShifts
      ? await findHolder(db, sale, sale.cancelledAt ?? sale.createdAt)
      : await db.cashShifts.get(id);
  if (shift?.tenantId !== sale.tenantId) return undefined;
  const { terminalId, cashierId, cashierName } = shift;
  const isBetween = id === betweenShifts && terminalId;
  return { shiftId: id, ...(isBetween && { terminalId }), cashierId, cashierName };
}

async function book(db: LocalDatabase, movements: readonly CashMovement[]): Promise<void> {
  await db.cashMovements.bulkPut(movements);
  const shift = await db.cashShifts.get(movements[0]?.shiftId ?? "");
  if (shift) await db.cashShifts.put(bookIntoShift(shift, { movements }));
}
