import { isAdminUser } from "#admin/staff/roleRules";
import { isDollarChange, saleOfChange, splitExchanges } from "#cash/dollarChangeRules";
import {
  isCounted,
  isSameDrawer,
  type OpeningReference,
  openingReferenceOf,
} from "#cash/openingRules";
import { addDays, inTimeOrder, limaDate } from "#core/calendar";
import { itemsOfSale } from "#core/db/itemsOfSale";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { CashMovement, CashShift } from "#core/db/records/cashShift";
import type { CustomerPayment } from "#core/db/records/customer";
import type { IsoTime } from "#core/db/records/ids";
import { paymentVoidId } from "#customers/moneyBack/moneyBackRules";
import { loadDishVoids } from "./loadDishVoids";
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
  const changeOf = [...movements, ...betweenShiftMovements].filter(isDollarChange);
  const inDollars = await db.sales.bulkGet(changeOf.map(saleOfChange));
  const split = (some: readonly CashMovement[]) =>
    splitExchanges(
      some,
      inDollars.flatMap((sale) => sale ?? []),
    );
  const { moved, exchanged } = split(ofStore(movements));
  const itemized = ofStore(sales).map(async (sale) => ({
    ...sale,
    items: await itemsOfSale(db, sale),
  }));
  const administrators = (await db.users.toArray()).filter(isAdminUser);
  return {
    sales: oldestFirst(await Promise.all(itemized), ({ createdAt }) => createdAt),
    movements: oldestFirst(moved, ({ createdAt }) => createdAt),
    exchanged: [...exchanged, ...split(betweenShiftMovements).exchanged],
    administrators: administrators.map((user) => user.id),
    cancellations: oldestFirst(
      ofStore(eachOnce([...cancellations, ...refunds])),
      ({ cancelledAt }) => cancelledAt,
    ),
    paymentChanges: oldestFirst(ofStore(paymentChanges), ({ changedAt }) => changedAt),
    dishVoids: oldestFirst(await loadDishVoids(db, shift), ({ voidedAt }) => voidedAt),
    paymentsBack: oldestFirst(
      ofStore(await loadPaymentsBack(db, shift)),
      ({ createdAt }) => createdAt,
    ),
    betweenShiftMovements,
    uncountedBefore: await findUncountedBefore(db, shift, betweenShiftMovements),
  };
}

/** A void that came later names the shift that took the payment, too, as that of a sale does. */
async function loadPaymentsBack(db: LocalDatabase, { id }: CashShift): Promise<CustomerPayment[]> {
  const booked = await db.customerPayments.where("shiftId").equals(id).toArray();
  const voids = await db.customerPayments.bulkGet(booked.map((one) => paymentVoidId(one.id)));
  const stored = [...booked, ...voids.flatMap((one) => one ?? [])];
  return eachOnce(stored).filter((one) => one.amount < 0 && one.paymentMethod !== "CASH");
}

async function findUncountedBefore(
  db: LocalDatabase,
  { tenantId, previousShiftId }: CashShift,
  since: readonly CashMovement[],
): Promise<OpeningReference | null> {
  const close = previousShiftId && (await db.cashShifts.get(previousShiftId));
  if (!close || close.tenantId !== tenantId || !isCounted(close)) return null;
  const reference = openingReferenceOf(close, since);
  return reference.hasCountedDollars || reference.countedCashUSD <= 0 ? null : reference;
}

/** What moved in the shift's drawer between its last close and this opening. */
async function loadBetweenShiftMovements(
  db: LocalDatabase,
  shift: CashShift,
): Promise<CashMovement[]> {
  const { tenantId, terminalId, cashierId, openedAt } = shift;
  if (!cashierId || !openedAt) return [];
  const [ofRegister, ofCashier] = await Promise.all([
    findLastClose(db, shift, (one) => one.terminalId === terminalId),
    findLastClose(db, shift, (one) => one.cashierId === cashierId),
  ]);
  const [first = ""] = [ofRegister, ofCashier].sort();
  const movements = await db.cashMovements
    .where("createdAt")
    .between(first, openedAt, false, true)
    .and(
      (movement) =>
        movement.shiftId === "GENERAL" &&
        movement.tenantId === tenantId &&
        isSameDrawer(movement, shift) &&
        movement.createdAt > (movement.terminalId && terminalId ? ofRegister : ofCashier),
    )
    .toArray();
  return oldestFirst(movements, ({ createdAt }) => createdAt);
}

/** When one of these shifts closed last; empty when none did. */
async function findLastClose(
  db: LocalDatabase,
  { id, tenantId, openedAt }: CashShift,
  isAsked: (shift: CashShift) => boolean,
): Promise<IsoTime> {
  const latestOf = (shifts: readonly CashShift[]) =>
    shifts
      .filter((shift) => shift.tenantId === tenantId && isAsked(shift))
      .filter((shift) => shift.id !== id && shift.status === "CLOSED")
      .flatMap(({ closedAt }) => (closedAt && closedAt <= openedAt ? closedAt : []))
      .sort()
      .at(-1);
  // Almost always it was this month. All shifts take longer to read every year.
  const monthBefore = addDays(limaDate(openedAt), -31);
  const recent = db.cashShifts.where("openedAt").between(monthBefore, openedAt, true, true);
  const all = db.cashShifts.where("tenantId").equals(tenantId);
  return latestOf(await recent.toArray()) ?? latestOf(await all.toArray()) ?? "";
}

const eachOnce = <Row extends { readonly id: string }>(rows: readonly Row[]): Row[] => [
  ...new Map(rows.map((row) => [row.id, row])).values(),
];

const oldestFirst = <Row>(rows: readonly Row[], timeOf: (row: Row) => IsoTime): Row[] =>
  [...rows].sort((a, b) => inTimeOrder(timeOf(a), timeOf(b)));
