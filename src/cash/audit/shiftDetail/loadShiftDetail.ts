import { addDays, inTimeOrder, limaDate } from "#core/calendar";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { CashMovement, CashShift } from "#core/db/records/cashShift";
import type { IsoTime } from "#core/db/records/ids";
import type { SaleCancellation } from "#core/db/records/sale";
import type { ShiftDetail } from "./shiftAlertRules";

export async function loadShiftDetail(db: LocalDatabase, shift: CashShift): Promise<ShiftDetail> {
  const { id, tenantId } = shift;
  const ofStore = <Row extends { readonly tenantId: string }>(rows: readonly Row[]) =>
    rows.filter((row) => row.tenantId === tenantId);
  const [sales, paidForOthers, movements, cancellations, paymentChanges, betweenShiftMovements] =
    await Promise.all([
      db.sales.where("shiftId").equals(id).toArray(),
      db.sales.where("refundShiftId").equals(id).toArray(),
      db.cashMovements.where("shiftId").equals(id).toArray(),
      db.saleCancellations.where("shiftId").equals(id).toArray(),
      db.paymentMethodChanges.where("shiftId").equals(id).toArray(),
      loadBetweenShiftMovements(db, shift),
    ]);
  // A cancellation names the shift that sold. The money may have come out of this drawer all the same.
  const saleIds = paidForOthers.map((sale) => sale.id);
  const refunds = await db.saleCancellations.where("saleId").anyOf(saleIds).toArray();
  return {
    sales: oldestFirst(ofStore(sales), ({ createdAt }) => createdAt),
    movements: oldestFirst(ofStore(movements), ({ createdAt }) => createdAt),
    cancellations: oldestFirst(
      ofStore(eachOnce([...cancellations, ...refunds])),
      ({ cancelledAt }) => cancelledAt,
    ),
    paymentChanges: oldestFirst(ofStore(paymentChanges), ({ changedAt }) => changedAt),
    betweenShiftMovements,
  };
}

async function loadBetweenShiftMovements(
  db: LocalDatabase,
  shift: CashShift,
): Promise<CashMovement[]> {
  const { tenantId, cashierId, openedAt } = shift;
  if (!cashierId || !openedAt) return [];
  const lastClose = await findLastClose(db, shift);
  const movements = await db.cashMovements
    .where("createdAt")
    .between(lastClose, openedAt, false, true)
    .and(
      (movement) =>
        movement.shiftId === "GENERAL" &&
        movement.tenantId === tenantId &&
        movement.cashierId === cashierId,
    )
    .toArray();
  return oldestFirst(movements, ({ createdAt }) => createdAt);
}

/** When the cashier closed before; empty when she never did. */
async function findLastClose(
  db: LocalDatabase,
  { id, tenantId, cashierId, openedAt }: CashShift,
): Promise<IsoTime> {
  const latestOf = (shifts: readonly CashShift[]) =>
    shifts
      .filter((shift) => shift.tenantId === tenantId && shift.cashierId === cashierId)
      .filter((shift) => shift.id !== id && shift.status === "CLOSED")
      .flatMap(({ closedAt }) => (closedAt && closedAt <= openedAt ? closedAt : []))
      .sort()
      .at(-1);
  // Almost always it was this month. All of her shifts take longer to read every year.
  const monthBefore = addDays(limaDate(openedAt), -31);
  const recent = db.cashShifts.where("openedAt").between(monthBefore, openedAt, true, true);
  const ofCashier = db.cashShifts.where("cashierId").equals(cashierId);
  return latestOf(await recent.toArray()) ?? latestOf(await ofCashier.toArray()) ?? "";
}

const eachOnce = (cancellations: readonly SaleCancellation[]): SaleCancellation[] => [
  ...new Map(cancellations.map((cancellation) => [cancellation.id, cancellation])).values(),
];

const oldestFirst = <Row>(rows: readonly Row[], timeOf: (row: Row) => IsoTime): Row[] =>
  [...rows].sort((a, b) => inTimeOrder(timeOf(a), timeOf(b)));
