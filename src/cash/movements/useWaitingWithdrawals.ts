import { serviceRegistry } from "#app/serviceRegistry";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { CashShift } from "#core/db/records/cashShift";
import { withdrawnText } from "./cashMovementReasonRules";

/** Names the withdrawals from a drawer that nobody has answered yet. Null when there are none. */
export function useWaitingWithdrawals(shift: CashShift | null): string | null {
  const amounts =
    useLiveQuery(async () => (shift ? readAmounts(shift).catch(() => []) : []), [shift?.id]) ?? [];
  if (amounts.length === 0) return null;
  return amounts.length === 1
    ? `Un retiro de ${amounts[0]} espera respuesta`
    : `${amounts.length} retiros esperan respuesta: ${amounts.join(", ")}`;
}

async function readAmounts({ id, tenantId }: CashShift): Promise<string[]> {
  const pending = await serviceRegistry.approvals.getPendingRequests([tenantId]);
  return pending
    .filter(({ action, payload }) => action === "CASH_WITHDRAWAL" && payload.shiftId === id)
    .map(({ payload }) => withdrawnText(payload));
}
