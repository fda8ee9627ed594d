import { addSyncEvent } from "#core/db/addSyncEvent";
import type { LocalDatabase } from "#core/db/localDatabase";
import type { CashMovement } from "#core/db/records/cashShift";
import { betweenShifts } from "./refundMovementRules";
import { bookIntoShift } from "./shiftTotalsRules";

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
  if (movement.shiftId !== betweenShifts) await bookIntoDrawer(db, movement);
  await addSyncEvent(db, {
    tenantId: movement.tenantId,
    eventType: "ADJUST_STOCK",
    payload: { cashMovement: movement },
    createdAt: movement.createdAt,
  });
}

async function bookIntoDrawer(db: LocalDatabase, movement: CashMovement): Promise<void> {
  const shift = await db.cashShifts.get(movement.shiftId);
  if (shift?.status !== "OPEN" || shift.tenantId !== movement.tenantId) {
    throw new Error("El turno no esta abierto en esta empresa.");
  }
  await db.cashShifts.put(bookIntoShift(shift, { movements: [movement] }));
}
