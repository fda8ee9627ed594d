import { serviceRegistry } from "#app/serviceRegistry";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { Soles } from "#core/db/money/cents";
import type { Sale } from "#core/db/records/sale";

/** What the customer of a sale on credit owes by now: undefined while it is read, null where nothing tells it. */
export function useCustomerCreditBalance(sale: Sale): Soles | null | undefined {
  const { id, tenantId, customerId } = sale;
  const debtorId = sale.paymentMethod === "CREDIT" ? customerId : null;
  const answer = useLiveQuery(async () => {
    if (!debtorId) return undefined;
    const balance = await serviceRegistry.credit.getCustomerLedger(tenantId, debtorId).then(
      ({ ledger }) => ledger.balance,
      () => null,
    );
    return { saleId: id, balance };
  }, [id, tenantId, debtorId]);
  if (!debtorId) return null;
  return answer?.saleId === id ? answer.balance : undefined;
}
