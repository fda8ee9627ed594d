import type { Soles } from "#core/db/money/cents";
import type { CashMovement, CashMovementReason, CashShift } from "#core/db/records/cashShift";
import type { SeededRandom } from "./seededRandom";
import { totalsOf } from "./shifts";
import { limaMoment, type WorkingShift } from "./storePast";

/** A drawer that holds more than this is emptied down to its fund. */
const tooMuchCash: Soles = 300;
const usualFund: Soles = 100;

interface Wanted {
  readonly type: CashMovement["type"];
  readonly amount: Soles;
  readonly reason: CashMovementReason;
  readonly notes?: string;
  /** The administrator, unless somebody else is named. */
  readonly authorizedBy?: string;
  /** Minutes since midnight. */
  readonly at: number;
}

/** Small change comes in the morning; before the close bills are paid and what is too much goes into the safe. */
export function moveCash(working: WorkingShift): void {
  const { opens, closes, randomFor } = working;
  const random = randomFor("movements");
  if (random.chance(0.05)) {
    const amount = 10 * random.whole(2, 5);
    bookCash(working, random, { type: "IN", amount, reason: "CAMBIO_SENCILLO", at: opens + 5 });
  }
  const expense = random.chance(0.07) ? random.pick(expenses) : undefined;
  if (expense && totalsOf(working).expectedCash > usualFund) {
    bookCash(working, random, { type: "OUT", ...expense, at: closes - 30 });
  }
  const { expectedCash } = totalsOf(working);
  if (expectedCash > tooMuchCash && random.chance(0.7)) {
    const amount = roundTens(expectedCash - usualFund);
    bookCash(working, random, { type: "OUT", amount, reason: "RETIRO_SEGURIDAD", at: closes - 20 });
  }
}

/** What nobody took out before the close leaves the drawer after it, outside any shift. */
export function emptyClosedDrawer(working: WorkingShift, { actualCash }: CashShift): void {
  const counted = actualCash ?? 0;
  if (counted <= tooMuchCash) return;
  const amount = roundTens(counted - usualFund);
  const at = working.closes + 5;
  const random = working.randomFor("safe");
  const wanted: Wanted = { type: "OUT", amount, reason: "RETIRO_SEGURIDAD", at };
  bookCash(working, random, wanted, "GENERAL");
}

const expenses = [
  { amount: 6, reason: "GASTO_MENOR", notes: "Bolsas de papel" },
  { amount: 12.5, reason: "GASTO_MENOR", notes: "Detergente y esponjas" },
  { amount: 35, reason: "PAGO_PROVEEDOR", notes: "Huevos del mercado, sin comprobante" },
  { amount: 20, reason: "OTRO", notes: "Movilidad para una entrega" },
] as const;

export function bookCash(
  { past, shift, day }: WorkingShift,
  random: SeededRandom,
  { at, ...wanted }: Wanted,
  shiftId: CashMovement["shiftId"] = shift.id,
): void {
  const { tenantId, terminalId, cashierId, cashierName } = shift;
  past.cashMovements.push({
    id: random.uuid(),
    tenantId,
    shiftId,
    ...(shiftId === "GENERAL" && terminalId && { terminalId }),
    cashierId,
    cashierName,
    authorizedBy: wanted.type === "OUT" ? past.store.administrator.name : cashierName,
    ...wanted,
    createdAt: limaMoment(day, at, random.whole(0, 59)),
  });
}

const roundTens = (amount: Soles): Soles => 10 * Math.floor(amount / 10);
