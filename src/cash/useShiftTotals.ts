import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { CashShift } from "#core/db/records/cashShift";
import type { ShiftService } from "./shiftService";
import type { ShiftTotals } from "./shiftTotalsRules";

/** What the shift has taken up to this moment. Nothing while it loads or can't be read: the shift's own figures then serve. */
export function useShiftTotals(
  shifts: ShiftService,
  shift: CashShift,
  isShown = true,
): ShiftTotals | undefined {
  const answer = useLiveQuery(async () => {
    if (!isShown) return undefined;
    const totals = await shifts.getShiftTotals(shift).catch(() => undefined);
    return totals && { shiftId: shift.id, totals };
  }, [shifts, shift, isShown]);
  return answer?.shiftId === shift.id ? answer.totals : undefined;
}
