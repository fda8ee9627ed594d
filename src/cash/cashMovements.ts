import { addSyncEvent } from "#core/db/addSyncEvent";
import type { LocalDatabase } from "#core/db/localDatabase";
import { sumSoles } from "#core/db/money/soles";
import type { CashMovement } from "#core/db/records/cashShift";
import { expectedCashOf } from "./shiftTotalsRules";

/** What the transaction around `applyCashMovement` covers. */
export const cashMovementTables = [
  "cashShifts",
  "cashMovements",
  "syncQueue",
] as const satisfies readonly (keyof LocalDatabase)[];

/** Stores a movement and books it into its shift. One made with no shift open changes none. */
export async function applyCashMovement(db: LocalDatabase, movement: CashMovement): Promise<void> {
  if (!Number.isFinite(movement.amount)) {
    throw new Error("El monto no es un número. Escríbelo de nuevo.");
  }
  await db.cashMovements.add(movement);
  if (movement.shiftId !== "GENERAL") await bookIntoShift(db, movement);
  await addSyncEvent(db, {
    tenantId: movement.tenantId,
    eventType: "ADJUST_STOCK",
    payload: { cashMovement: movement },
    createdAt: movement.createdAt,
  });
}

async function bookIntoShift(
  db: LocalDatabase,
  { shiftId, tenantId, type, amount }: CashMovement,
): Promise<void> {
  const shift = await db.cashShifts.get(shiftId);
  if (shift?.status !== "OPEN" || shift.tenantId !== tenantId) {
    throw new Error("El turno no esta abierto en esta empresa.");
  }
  const added = (total: number | undefined, direction: CashMovement["type"]) =>
    sumSoles([total ?? 0, type === direction ? amount : 0]);
  await db.cashShifts.put({
    ...shift,
    cashDeposits: added(shift.cashDeposits, "IN"),
    cashWithdrawals: added(shift.cashWithdrawals, "OUT"),
    expectedCash: sumSoles([expectedCashOf(shift), type === "IN" ? amount : -amount]),
  });
}
