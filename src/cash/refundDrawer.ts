import type { LocalDatabase } from "#core/db/localDatabase";
import type { CashMovement, CashShift } from "#core/db/records/cashShift";
import type { IsoTime, SaleId, ShiftId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { isDollarChange, saleOfChange } from "./dollarChangeRules";
import { isSameDrawer, takesOver } from "./openingRules";
import {
  betweenShifts,
  isRefundMovement,
  refundBetweenShifts,
  saleOfRefund,
} from "./refundMovementRules";
import { paidAndPaidBack } from "./voidedPaymentRules";

/**
 * Who had the money of a sale's drawer at a moment: the shift that sold, or the last one that found it in its own drawer
 * since.
 */
export async function findHolder(
  db: LocalDatabase,
  { shiftId, tenantId }: Sale,
  at: IsoTime,
): Promise<CashShift | undefined> {
  const own = await db.cashShifts.get(shiftId ?? "");
  if (own?.tenantId !== tenantId) return undefined;
  const later = await db.cashShifts
    .where("openedAt")
    .between(own.openedAt, at, false, true)
    .and((shift) => shift.tenantId === tenantId)
    .sortBy("openedAt");
  return later.reduce(
    (holder, shift) => (takesOver(shift, holder) || isSameDrawer(shift, holder) ? shift : holder),
    own,
  );
}

/** The drawer that pays at a moment: the holder's open one, or what is found at the next opening. */
export const payingDrawer = (holder: CashShift, at: IsoTime): NonNullable<Sale["refundShiftId"]> =>
  isClosedBefore(holder, at) ? betweenShifts : holder.id;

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
  const holder = await findHolder(db, sale, cancelledAt);
  const drawer = holder ? payingDrawer(holder, cancelledAt) : refundShiftId;
  // Its own can only seem open: whoever wrote another one had heard of its close.
  return drawer === refundShiftId || drawer === shiftId ? sale : { ...sale, refundShiftId: drawer };
}

/** What the transaction around `moveLateRefunds` covers. */
export const lateRefundTables = [
  "cashShifts",
  "sales",
  "saleCancellations",
  "paymentMethodChanges",
  "cashMovements",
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
    const holder = await findHolder(db, moved, moved.cancelledAt ?? "");
    if (moved.refundShiftId !== betweenShifts || !holder) continue;
    const refund = refundBetweenShifts(moved, holder);
    if (refund && !(await db.cashMovements.get(refund.id))) await db.cashMovements.add(refund);
  }
  return changed;
}

/** What the drawers count of these sales. */
export async function loadPaidAndPaidBack(
  db: LocalDatabase,
  sales: readonly Sale[],
): Promise<Sale[]> {
  const voided = sales.flatMap(({ id, status }) => (status === "CANCELLED" ? id : []));
  if (voided.length === 0) return [...sales];
  const changes = await db.paymentMethodChanges.where("saleId").anyOf(voided).sortBy("changedAt");
  return sales.flatMap((sale) => paidAndPaidBack(sale, changes));
}

/**
 * What was moved while drawers were closed, but for what a device only took for that: a drawer that was open has paid it.
 */
export async function loadBetweenShifts(db: LocalDatabase): Promise<CashMovement[]> {
  const movements = await db.cashMovements.where("shiftId").equals(betweenShifts).toArray();
  const refunds = movements.filter(isRefundMovement);
  const sales = await db.sales.bulkGet(refunds.map(saleOfRefund));
  const paidByDrawer = new Set(
    refunds.filter((_refund, index) => {
      const sale = sales[index];
      return sale && sale.refundShiftId !== betweenShifts;
    }),
  );
  return movements.filter((movement) => !paidByDrawer.has(movement));
}

/**
 * The movements with the people who answer for them. What a void moved in a closed drawer names the cashier of that, who
 * may be at home: the void itself says who made it, and who allowed it.
 */
export async function withPeopleOfVoids(
  db: LocalDatabase,
  movements: readonly CashMovement[],
): Promise<CashMovement[]> {
  const saleIds = movements.flatMap((movement) => voidedSaleOf(movement) ?? []);
  const voids = await db.saleCancellations.where("saleId").anyOf(saleIds).toArray();
  const voidOf = new Map(voids.map((one) => [one.saleId, one]));
  return movements.map((movement) => {
    const made = voidOf.get(voidedSaleOf(movement) ?? "");
    if (!made) return movement;
    const { cashierName, authorizedByName: authorizedBy = "nadie" } = made;
    return { ...movement, cashierName, authorizedBy };
  });
}

function voidedSaleOf(movement: CashMovement): SaleId | undefined {
  if (isRefundMovement(movement)) return saleOfRefund(movement);
  const isChangeBack = isDollarChange(movement) && movement.shiftId === betweenShifts;
  return isChangeBack ? saleOfChange(movement) : undefined;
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
