import { useLiveQuery } from "dexie-react-hooks";
import { serviceRegistry } from "#app/serviceRegistry";
import { Notice } from "#app/widgets/Notice";
import type { CashShift } from "#core/db/records/cashShift";
import { saleNumber } from "#pos/sales/detail/saleTextRules";
import { shiftPaymentSplit } from "#pos/sales/paymentSplitRules";
import { movedText, withdrawnText } from "../movements/cashMovementReasonRules";

/** Once the drawer is closed, a yes comes too late: what was taken out already would be missing for good. */
export function PendingWithdrawalsNotice({ shift }: { shift: CashShift }) {
  const amounts = useLiveQuery(() => readAmounts(shift).catch(() => []), [shift.id]) ?? [];
  const voids = useLiveQuery(() => readVoids(shift).catch(() => []), [shift.id]) ?? [];
  if (amounts.length + voids.length === 0) return null;
  return (
    <Notice variant="warning">
      {amounts.length > 0 && (
        <p>
          {amounts.length === 1
            ? `Un retiro de ${amounts[0]} espera respuesta`
            : `${amounts.length} retiros esperan respuesta: ${amounts.join(", ")}`}
        </p>
      )}
      {voids.map((sale) => (
        <p key={sale}>La anulación de {sale} espera respuesta</p>
      ))}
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

/** "B001-000012 (S/ 9.00)": what the customer gets back out of the drawer. */
async function readVoids({ tenantId, terminalId }: CashShift): Promise<string[]> {
  if (!terminalId) return [];
  const sales = await serviceRegistry.shifts.getSalesToRefund(tenantId, terminalId);
  return sales.map((sale) => {
    const { pen, cashUSD } = shiftPaymentSplit(sale);
    return `${saleNumber(sale)} (${movedText({ amount: pen.CASH, amountUSD: cashUSD })})`;
  });
}
