import type { ShiftId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { isCancelled } from "#pos/sales/saleTextRules";

const toldForMs = 600_000;

/**
 * The newest sale of the shift, if it is minutes old and was stored before the application started. Whoever charged it
 * may never have seen its receipt: the browser can have died meanwhile.
 */
export function saleBeforeStart(
  /** The newest first. */
  sales: readonly Sale[],
  shiftId: ShiftId | undefined,
  startedAt: number,
  now: number,
): Sale | null {
  const newest = sales.find((sale) => sale.shiftId === shiftId);
  if (!newest || isCancelled(newest)) return null;
  const soldAt = Date.parse(newest.createdAt);
  return soldAt < startedAt && now - soldAt < toldForMs ? newest : null;
}
