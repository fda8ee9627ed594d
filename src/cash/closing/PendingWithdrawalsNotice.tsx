import { serviceRegistry } from "#app/serviceRegistry";
import { Notice } from "#app/widgets/Notice";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { CashShift } from "#core/db/records/cashShift";
import { shiftPaymentSplit } from "#pos/sales/paymentSplitRules";
import { saleNumber } from "#pos/sales/saleTextRules";
import { movedText } from "../movements/cashMovementReasonRules";
import { useWaitingWithdrawals } from "../movements/useWaitingWithdrawals";

/** Once the drawer is closed, a yes comes too late: what was taken out already would be missing for good. */
export function PendingWithdrawalsNotice({ shift }: { shift: CashShift }) {
  const withdrawals = useWaitingWithdrawals(shift);
  const voids = useLiveQuery(() => readVoids(shift).catch(() => []), [shift.id]) ?? [];
  if (!withdrawals && voids.length === 0) return null;
  return (
    <Notice variant="warning">
      {withdrawals && <p>{withdrawals}</p>}
      {voids.map((sale) => (
        <p key={sale}>La anulación de {sale} espera respuesta</p>
      ))}
      <p>
        Si ya sacaste ese dinero, espera la respuesta antes de cerrar: si no, saldrá como faltante.
      </p>
    </Notice>
  );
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
