import type { LocalDatabase } from "#core/db/localDatabase";
import type { CashShift } from "#core/db/records/cashShift";
import type { IsoTime, ShiftId, UserId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import type { User } from "#core/db/records/user";
import { betweenShifts, refundBetweenShifts } from "./refundMovementRules";

type RefundShiftId = NonNullable<Sale["refundShiftId"]>;

/** Whose drawer pays a void where none is open at its device: that of the cashier who asks, else of whoever sold. */
export const cashierInCharge = (
  { cashierId, cashierName }: Sale,
  asker: Pick<User, "id" | "name" | "role"> | null | undefined,
): Pick<User, "id" | "name"> =>
  asker?.role === "CASHIER" ? asker : { id: cashierId, name: cashierName };

/** The drawer in which a cashier worked at a moment, or what she finds at her next opening. */
export async function findDrawerAt(
  db: LocalDatabase,
  { tenantId }: Sale,
  cashierId: UserId,
  at: IsoTime,
): Promise<RefundShiftId> {
  const shift = await db.cashShifts
    .where("cashierId")
    .equals(cashierId)
    .and((one) => one.tenantId === tenantId && one.openedAt <= at && !isClosedBefore(one, at))
    .first();
  return shift?.id ?? betweenShifts;
}

const isClosedBefore = ({ status, closedAt }: CashShift, at: IsoTime): boolean =>
  status === "CLOSED" && (closedAt ?? at) < at;

/**
 * A voided sale as if its device had known which drawers were open then. A phone that hadn't heard of a close takes the
 * money out of a drawer that was counted already, and one that hadn't heard of an opening out of none.
 */
export async function withRightDrawer(db: LocalDatabase, sale: Sale): Promise<Sale> {
  const { status, cancelledAt, shiftId, refundShiftId = shiftId } = sale;
  if (status !== "CANCELLED" || !cancelledAt || !refundShiftId) return sale;
  if (refundShiftId !== betweenShifts) {
    const paying = await db.cashShifts.get(refundShiftId);
    if (!paying || !isClosedBefore(paying, cancelledAt)) return sale;
  }
  const { id } = await findCashierInCharge(db, sale);
  const drawer = await findDrawerAt(db, sale, id, cancelledAt);
  // Its own can only seem open: whoever wrote another one had heard of its close.
  return drawer === refundShiftId || drawer === shiftId ? sale : { ...sale, refundShiftId: drawer };
}

async function findCashierInCharge(db: LocalDatabase, sale: Sale) {
  const cancellation = await db.saleCancellations
    .where("saleId")
    .equals(sale.id)
    .and(({ cancelledAt }) => cancelledAt === sale.cancelledAt)
    .first();
  return cashierInCharge(sale, cancellation && (await db.users.get(cancellation.cashierId)));
}

/** What the transaction around `moveLateRefunds` covers. */
export const lateRefundTables = [
  "cashShifts",
  "sales",
  "saleCancellations",
  "cashMovements",
  "users",
] as const satisfies readonly (keyof LocalDatabase)[];

/**
 * Gives the refunds that these shifts paid, or should have paid, to the right drawers. Answers the ids of all shifts whose
 * totals that changes. Each device does so for its own store, and all write the same.
 */
export async function moveLateRefunds(
  db: LocalDatabase,
  shifts: readonly CashShift[],
): Promise<ShiftId[]> {
  const changed: ShiftId[] = [];
  for (const sale of await loadVoids(db, shifts)) {
    const moved = await withRightDrawer(db, sale);
    if (moved === sale) continue;
    await db.sales.put(moved);
    const { shiftId, refundShiftId } = sale;
    changed.push(...[shiftId, refundShiftId, moved.refundShiftId].flatMap((id) => id ?? []));
    if (moved.refundShiftId !== betweenShifts) continue;
    const refund = refundBetweenShifts(moved, await findCashierInCharge(db, moved));
    if (refund && !(await db.cashMovements.get(refund.id))) await db.cashMovements.add(refund);
  }
  return changed;
}

/** The voids of what these shifts of one store sold or paid back, and those that were made while one of them was open. */
async function loadVoids(db: LocalDatabase, shifts: readonly CashShift[]): Promise<Sale[]> {
  const { sales, saleCancellations } = db;
  const ids = shifts.map(({ id }) => id);
  const cancellations = await Promise.all([
    saleCancellations.where("shiftId").anyOf(ids).toArray(),
    ...shifts.map(({ openedAt, closedAt }) =>
      saleCancellations
        .where("cancelledAt")
        .between(openedAt, closedAt ?? "\uffff")
        .toArray(),
    ),
  ]);
  const saleIds = new Set([
    ...cancellations.flat().map(({ saleId }) => saleId),
    ...(await sales.where("refundShiftId").anyOf(ids).primaryKeys()),
  ]);
  const voided = await sales.bulkGet([...saleIds]);
  return voided.flatMap((sale) => (sale && sale.tenantId === shifts[0]?.tenantId ? sale : []));
}
