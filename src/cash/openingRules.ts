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

/** What an earlier close says of the drawer that is opened now. */
export interface OpeningReference {
  readonly shiftId: ShiftId;
  /** The register that was closed. */
  readonly terminalId?: DeviceId | undefined;
  /** What must be in the drawer: the cash counted then, with what went in and out since, between shifts. */
  readonly countedCash: Soles;
  readonly countedCashUSD: number;
  /** The cash counted then. */
  readonly closingCash: Soles;
  /** The coins and bills of that count, while nothing moved since. */
  readonly denominations: DenominationCount | null;
  readonly cashierId: UserId;
  readonly cashierName: string;
  readonly closedAt: IsoTime;
}

export type CountedShift = CashShift & { readonly actualCash: Soles; readonly closedAt: IsoTime };

/** The cashier's last close at which the cash was counted, on any register, unless an opening has followed it. */
export const lastCountedShift = (
  shifts: readonly CashShift[],
  cashierId: UserId,
): CountedShift | undefined => lastUnfollowed(shifts, (shift) => shift.cashierId === cashierId);

/**
 * What a cashier may find in the drawer of a register: the money with which it was closed, whoever did it, or what she
 * carries with her since her own last close. Each count is followed by one opening.
 */
export function openingReferences(
  shifts: readonly CashShift[],
  movements: readonly CashMovement[],
  cashierId: UserId,
  terminalId: DeviceId | undefined,
): OpeningReference[] {
  const atRegister = terminalId
    ? lastUnfollowed(shifts, (shift) => shift.terminalId === terminalId)
    : undefined;
  const counts = new Set([atRegister, lastCountedShift(shifts, cashierId)]);
  return [...counts].flatMap((count) =>
    count ? openingReferenceOf(count, madeBeforeNextShift(count, movements, shifts)) : [],
  );
}

function lastUnfollowed(
  shifts: readonly CashShift[],
  isAsked: (shift: CashShift) => boolean,
): CountedShift | undefined {
  const counted = shifts.filter(isAsked).filter(isCounted);
  // Times alone can't tell: a close under a clock that ran ahead would stay the last one for years.
  const passed = new Set(counted.map(({ previousShiftId }) => previousShiftId));
  const last = counted
    .filter(({ id }) => !passed.has(id))
    .reduce<CountedShift | undefined>(
      (latest, shift) => (latest && latest.closedAt >= shift.closedAt ? latest : shift),
      undefined,
    );
  return shifts.some(({ previousShiftId }) => previousShiftId === last?.id) ? undefined : last;
}

/** What its cashier moved after she had opened another drawer belongs to the close of that one. */
function madeBeforeNextShift(
  { cashierId, closedAt }: CountedShift,
  movements: readonly CashMovement[],
  shifts: readonly CashShift[],
): CashMovement[] {
  const openings = shifts.flatMap((shift) =>
    shift.cashierId === cashierId && shift.openedAt > closedAt ? shift.openedAt : [],
  );
  const next = openings.sort()[0];
  return movements.filter(({ createdAt }) => !next || createdAt < next);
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
    terminalId: shift.terminalId,
    countedCash: expectedInDrawer(shift.actualCash, 0, moved.cashDeposits, moved.cashWithdrawals),
    countedCashUSD: expectedInDrawer(
      shift.actualCashUSD ?? 0,
      0,
      moved.cashDepositsUSD,
      moved.cashWithdrawalsUSD,
    ),
    closingCash: shift.actualCash,
    denominations: since.length === 0 ? (shift.denominations ?? null) : null,
    cashierId: shift.cashierId,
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

/** How a shift's fund differed from what it had to be, in each currency in which it did. */
export const openingDifferences = (shift: CashShift) =>
  [
    { symbol: "S/", difference: shift.openingDifference ?? 0 },
    { symbol: "$", difference: shift.openingDifferenceUSD ?? 0 },
  ].filter(({ difference }) => isNoticeable(difference));

/** How far the counted fund is from what it must be; 0 within the tolerance, null when nothing tells. */
export function openingDifference(
  initialCash: Soles,
  reference: OpeningReference | null,
): Soles | null {
  if (!reference) return null;
  const difference = subtractRounded(initialCash, reference.countedCash, 2);
  return isNoticeable(difference) ? difference : 0;
}

/** How a counted fund compares with the count that it follows. */
export interface FundComparison {
  readonly reference: OpeningReference;
  readonly difference: Soles;
  readonly differenceUSD: number;
}

export const isSameFund = ({ difference, differenceUSD }: FundComparison): boolean =>
  difference === 0 && differenceUSD === 0;

/**
 * A fund follows the count that it fits; of two, the cashier's own, which comes last. One that fits none is held against
 * the first. Undefined when nothing was counted before.
 */
export function compareFund(
  { initialCash, initialCashUSD }: Pick<NewShift, "initialCash" | "initialCashUSD">,
  references: readonly OpeningReference[],
): FundComparison | undefined {
  const comparisons = references.map((reference) => ({
    reference,
    difference: openingDifference(initialCash, reference) ?? 0,
    differenceUSD:
      initialCashUSD === undefined
        ? 0
        : subtractRounded(initialCashUSD, reference.countedCashUSD, 2),
  }));
  return (
    comparisons.findLast(isSameFund) ??
    comparisons.findLast(({ difference }) => difference === 0) ??
    comparisons[0]
  );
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
  /** Left out when nobody looked. */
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
  | "openingDifferenceUSD"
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
