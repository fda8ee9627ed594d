import { inTimeOrder, limaDate } from "#core/calendar";
import {
  addCents,
  type Cents,
  formatCents,
  type Soles,
  subtractCents,
  toCentsOrZero,
} from "#core/db/money/cents";
import type { CashShift } from "#core/db/records/cashShift";
import type { IsoTime, ShiftId, TenantId } from "#core/db/records/ids";
import { countedDrawers, shiftFiguresOf } from "../shiftFigureRules";
import type { KnownShift } from "../shiftTotalsRules";

/** What a closed shift was counted at, next to what the system expected. */
export interface CashClosingRow {
  readonly shiftId: ShiftId;
  readonly openedAt: IsoTime;
  readonly storeId: TenantId;
  readonly storeName: string;
  /** The register's name, or its id. */
  readonly terminalKey: string;
  readonly cashierName: string;
  readonly turn: ClosingTurn;
  readonly initial: Cents;
  readonly cash: Cents;
  readonly card: Cents;
  readonly yape: Cents;
  readonly withdrawals: Cents;
  readonly systemTotal: Cents;
  readonly physicalTotal: Cents;
  /** Cards and Yape together. */
  readonly posPhysical: Cents;
  readonly overShort: Cents;
  /** What the drawer took in. */
  readonly netCash: Cents;
  readonly detail: string;
}

/** The place of a shift among those of its register on the same day. */
export type ClosingTurn = "UNICO" | "APERTURA" | "INTERMEDIO" | "CIERRE";

/** In the order of their days, then by store, register and hour. */
export function buildCashClosingRows(
  shifts: readonly KnownShift[],
  storeNames: ReadonlyMap<TenantId, string>,
): CashClosingRow[] {
  const closed = shifts.filter(({ status }) => status === "CLOSED");
  const turns = closingTurnLabels(closed);
  return closed
    .map((shift) => ({
      ...closingAmounts(shift),
      shiftId: shift.id,
      openedAt: shift.openedAt,
      storeId: shift.tenantId,
      storeName: storeNames.get(shift.tenantId) ?? "",
      terminalKey: shift.terminalName || shift.terminalId || "",
      cashierName: shift.cashierName || "Cajero",
      turn: turns.get(shift.id) ?? "UNICO",
    }))
    .sort(
      (a, b) =>
        inTimeOrder(limaDate(a.openedAt), limaDate(b.openedAt)) ||
        a.storeName.localeCompare(b.storeName) ||
        a.terminalKey.localeCompare(b.terminalKey) ||
        inTimeOrder(a.openedAt, b.openedAt),
    );
}

/** Each register has turns of its own. A shift belongs to the day on which it opened. */
export function closingTurnLabels(shifts: readonly CashShift[]): Map<ShiftId, ClosingTurn> {
  const days = new Map<string, CashShift[]>();
  for (const shift of shifts) {
    const key = [shift.tenantId, shift.terminalId ?? "", limaDate(shift.openedAt)].join(" ");
    days.set(key, [...(days.get(key) ?? []), shift]);
  }
  const turns = new Map<ShiftId, ClosingTurn>();
  for (const ofDay of days.values()) {
    ofDay.sort((a, b) => inTimeOrder(a.openedAt, b.openedAt));
    for (const [index, { id }] of ofDay.entries()) turns.set(id, turnAt(index, ofDay.length));
  }
  return turns;
}

function turnAt(index: number, count: number): ClosingTurn {
  if (count === 1) return "UNICO";
  if (index === 0) return "APERTURA";
  return index === count - 1 ? "CIERRE" : "INTERMEDIO";
}

/** A medium that wasn't counted is taken to hold what the system says. */
function closingAmounts(shift: KnownShift) {
  const { PEN, digital } = shiftFiguresOf(shift);
  const [, dollars] = countedDrawers(shift);
  const initial = centsOf(PEN.fund);
  const withdrawals = centsOf(PEN.withdrawals);
  const expected = {
    cash: centsOf(PEN.expected),
    card: centsOf(digital.card.expected),
    yape: centsOf(digital.yape.expected),
  };
  const counted = {
    cash: countedCents(PEN.counted),
    card: countedCents(digital.card.counted),
    yape: countedCents(digital.yape.counted),
  };
  const cash = counted.cash ?? expected.cash;
  const card = counted.card ?? expected.card;
  const yape = counted.yape ?? expected.yape;
  const takenIn = (drawer: Cents) => subtractCents(addCents(drawer, withdrawals), initial);

  const netCash = takenIn(cash);
  const posPhysical = addCents(card, yape);
  const physicalTotal = addCents(netCash, posPhysical);
  const systemTotal = addCents(takenIn(expected.cash), expected.card, expected.yape);
  return {
    initial,
    cash,
    card,
    yape,
    withdrawals,
    netCash,
    posPhysical,
    physicalTotal,
    systemTotal,
    overShort: subtractCents(physicalTotal, systemTotal),
    detail: [
      mediumDetail("Efectivo", counted.cash, expected.cash),
      mediumDetail("Tarjeta", counted.card, expected.card),
      mediumDetail("Yape", counted.yape, expected.yape),
      // The amounts are in soles: dollars are only named here.
      dollars && mediumDetail("Dólares", countedCents(dollars.counted), centsOf(dollars.expected)),
    ]
      .filter(Boolean)
      .join(", "),
  };
}

/** "Faltante efectivo 5.00", or nothing when it is even. */
function mediumDetail(medium: string, counted: Cents | null, expected: Cents): string {
  if (counted === null) return `${medium} sin contar`;
  const difference = subtractCents(counted, expected);
  if (difference === 0) return "";
  const word = difference > 0 ? "Sobrante" : "Faltante";
  return `${word} ${medium.toLowerCase()} ${formatCents(Math.abs(difference))}`;
}

/** Old records may lack an amount. */
const centsOf = (amount: Soles | null | undefined): Cents => toCentsOrZero(amount ?? 0);

const countedCents = (amount: Soles | null | undefined): Cents | null =>
  typeof amount === "number" ? toCentsOrZero(amount) : null;
