import { useLiveQuery } from "dexie-react-hooks";
import { serviceRegistry } from "#app/serviceRegistry";
import { Notice } from "#app/widgets/Notice";
import type { CashShift } from "#core/db/records/cashShift";
import { withdrawnText } from "../movements/cashMovementReasonRules";

/** Once the drawer is closed, a yes comes too late: what was taken out already would be missing for good. */
export function PendingWithdrawalsNotice({ shift }: { shift: CashShift }) {
  const amounts = useLiveQuery(() => readAmounts(shift).catch(() => []), [shift.id]) ?? [];
  if (amounts.length === 0) return null;
  return (
    <Notice variant="warning">
      <p>
        {amounts.length === 1
          ? `Un retiro de ${amounts[0]} espera respuesta`
          : `${amounts.length} retiros esperan respuesta: ${amounts.join(", ")}`}
      </p>
      <p>
        Si ya sacaste ese dinero, espera la respuesta antes de cerrar: si no, saldrá como faltante.
      </p>
    </Notice>
  );
}

async function readAmounts({ id, tenantId }: CashShift): Promise<string[]> {
  const pending = await serviceRegistry.approvals.getPendingRequests([tenantId]);
  return pending
    .filter(({ action, payload }) => action === "CASH_WITHDRAWAL" && payload.shiftId === id)
    .map(({ payload }) => withdrawnText(payload));
}
