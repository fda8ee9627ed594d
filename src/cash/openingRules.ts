import type { Authorization } from "#access/approvals/approvalRules";
import type { Soles } from "#core/db/money/cents";
import { subtractRounded } from "#core/db/money/numbers";
import type {
  CashMovement,
  CashShift,
  DenominationCount,
  OpeningDifferenceReason,
} from "#core/db/records/cashShift";
import type { DeviceId, IsoTime, ShiftId, TenantId, UserId } from "#core/db/records/ids";
import type { UserRole } from "#core/db/records/user";
import { expectedInDrawer, sumMovements } from "./shiftTotalsRules";

/** What a cashier's last close says of the drawer that he opens now. */
export interface OpeningReference {
  readonly shiftId: ShiftId;
  /** What must be in the drawer: the cash counted then, with what went in and out since, between shifts. */
  readonly countedCash: Soles;
  readonly countedCashUSD: number;
  /** The cash counted then. */
  readonly closingCash: Soles;
  /** The coins and bills of that count, while nothing moved since. */
  readonly denominations: DenominationCount | null;
  readonly cashierName: string;
  readonly closedAt: IsoTime;
}

export type CountedShift = CashShift & { readonly actualCash: Soles; readonly closedAt: IsoTime };

/** The cashier's last close at which the cash was counted, on any register of the store. */
export function lastCountedShift(
  shifts: readonly CashShift[],
  cashierId: UserId,
): CountedShift | undefined {
  const counted = shifts.filter((shift) => shift.cashierId === cashierId).filter(isCounted);
  // Times alone can't tell: a close under a clock that ran ahead would stay the last one for years.
  const followed = new Set(counted.map(({ previousShiftId }) => previousShiftId));
  return counted
    .filter(({ id }) => !followed.has(id))
    .reduce<CountedShift | undefined>(
      (latest, shift) => (latest && latest.closedAt >= shift.closedAt ? latest : shift),
      undefined,
    );
}

const isCounted = (shift: CashShift): shift is CountedShift =>
  shift.status === "CLOSED" && typeof shift.actualCash === "number" && Boolean(shift.closedAt);

/** `movements` are those that were made with no shift open. */
export function openingReferenceOf(
  shift: CountedShift,
  movements: readonly CashMovement[],
): OpeningReference {
  const since = movements.filter(
    ({ tenantId, cashierId, createdAt }) =>
      tenantId === shift.tenantId && cashierId === shift.cashierId && createdAt > shift.closedAt,
  );
  const moved = sumMovements(since);
  return {
    shiftId: shift.id,
    countedCash: expectedInDrawer(shift.actualCash, 0, moved.cashDeposits, moved.cashWithdrawals),
    countedCashUSD: expectedInDrawer(
      shift.actualCashUSD ?? 0,
      0,
      moved.cashDepositsUSD,
      moved.cashWithdrawalsUSD,
    ),
    closingCash: shift.actualCash,
    denominations: since.length === 0 ? (shift.denominations ?? null) : null,
    cashierName: shift.cashierName,
    closedAt: shift.closedAt,
  };
}

export const openingMismatchReasons: readonly {
  readonly code: OpeningDifferenceReason;
  readonly label: string;
}[] = [
  { code: "INGRESO_DUENO", label: "El dueño o administrador trajo dinero o sencillo" },
  { code: "RETIRO_DUENO", label: "El dueño o administrador retiró dinero" },
  { code: "ERROR_CONTEO_ANTERIOR", label: "Error en el conteo del cierre anterior" },
  { code: "OTRO", label: "Otro motivo" },
];

export const openingReasonLabel = (reason: OpeningDifferenceReason): string =>
  openingMismatchReasons.find(({ code }) => code === reason)?.label ?? reason;

const openingMismatchTolerance: Soles = 0.009;

/** Is it more than what comes from calculating? */
export const isNoticeable = (difference: Soles): boolean =>
  Math.abs(difference) > openingMismatchTolerance;

/** How far the counted fund is from what it must be; 0 within the tolerance, null when nothing tells. */
export function openingDifference(
  initialCash: Soles,
  reference: OpeningReference | null,
): Soles | null {
  if (!reference) return null;
  const difference = subtractRounded(initialCash, reference.countedCash, 2);
  return isNoticeable(difference) ? difference : 0;
}

export const isOpeningExplained = (reason: string, notes: string): boolean =>
  openingMismatchReasons.some(({ code }) => code === reason) && notes.trim().length >= 3;

export interface NewShift {
  readonly tenantId: TenantId;
  /** The register. */
  readonly terminalId?: DeviceId | undefined;
  readonly terminalName?: string | undefined;
  readonly cashierId: UserId;
  readonly cashierName: string;
  readonly cashierRole: UserRole;
  readonly initialCash: Soles;
  readonly initialCashUSD?: number | undefined;
  readonly denominations?: DenominationCount | undefined;
  /** Needed when the fund isn't what the last close left. */
  readonly openingJustification?: OpeningJustification | undefined;
}

export interface OpeningJustification {
  readonly reason: OpeningDifferenceReason;
  readonly notes: string;
  readonly authorization?: Authorization | undefined;
}

/** How the fund compares with the last close, as the shift keeps it. */
export type OpeningCheck = Pick<
  CashShift,
  | "previousShiftId"
  | "openingExpectedCash"
  | "openingDifference"
  | "openingDifferenceReason"
  | "openingDifferenceNotes"
  | "openingAuthorizedBy"
>;

export function buildOpenShift(
  opening: NewShift,
  check: OpeningCheck,
  id: ShiftId,
  openedAt: IsoTime,
): CashShift {
  const { terminalId, initialCash, initialCashUSD = 0 } = opening;
  return {
    id,
    tenantId: opening.tenantId,
    ...(terminalId && { terminalId }),
    terminalName: opening.terminalName || "Caja Mostrador",
    cashierId: opening.cashierId,
    cashierName: opening.cashierName,
    openedAt,
    closedAt: null,
    status: "OPEN",
    initialCash,
    initialCashUSD,
    openingDenominations: opening.denominations ?? null,
    ...check,
    cashSales: 0,
    yapeSales: 0,
    cardSales: 0,
    cashSalesUSD: 0,
    totalSales: 0,
    salesCount: 0,
    cashDeposits: 0,
    cashWithdrawals: 0,
    cashDepositsUSD: 0,
    cashWithdrawalsUSD: 0,
    expectedCash: initialCash,
    expectedCashUSD: initialCashUSD,
    actualCash: null,
    actualCashUSD: null,
    difference: null,
    differenceUSD: null,
    actualYape: null,
    actualCard: null,
    yapeDifference: null,
    cardDifference: null,
    denominations: null,
  };
}
