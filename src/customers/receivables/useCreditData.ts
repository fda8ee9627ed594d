import { useEffect, useState } from "react";
import { useSession } from "#app/session";
import { errorMessage } from "#app/widgets/errorMessage";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { Sale } from "#core/db/records/sale";
import { mapInTurns } from "#core/inTurns";
import { groupByCustomer } from "../groupByCustomerRules";
import { buildCustomerLedger } from "../ledger/ledgerRules";
import { summarizeReceivables } from "../ledger/receivablesRules";
import { effectiveOverdueDays } from "../overdueDaysRules";

export type CreditData = Awaited<ReturnType<typeof addUpCredit>>;

/**
 * What the store's customers took, paid and owe; null until it is added up. Sales and payments must all be here. With
 * thousands of customers that takes a moment, in which the screen still answers.
 */
export function useCreditData(
  customers: readonly Customer[],
  sales: readonly Sale[],
  payments: readonly CustomerPayment[],
) {
  const { store } = useSession();
  const overdueDays = effectiveOverdueDays(store?.creditOverdueDays);
  const [credit, setCredit] = useState<CreditData | null>(null);
  const [error, setError] = useState<string | null>(null);

  useEffect(() => {
    let isOver = false;
    const show = (added: CreditData | null, problem: string | null) => {
      if (isOver) return;
      if (added) setCredit(added);
      setError(problem);
    };
    addUpCredit(customers, sales, payments, overdueDays).then(
      (added) => show(added, null),
      (cause) => show(null, errorMessage(cause, "No se pudo leer el libro de fiados.")),
    );
    return () => {
      isOver = true;
    };
  }, [customers, sales, payments, overdueDays]);

  return { credit, error, overdueDays };
}

async function addUpCredit(
  customers: readonly Customer[],
  sales: readonly Sale[],
  payments: readonly CustomerPayment[],
  overdueDays: number,
) {
  const salesOf = groupByCustomer(sales);
  const paymentsOf = groupByCustomer(payments);
  const ledgers = await mapInTurns(customers, (customer) => {
    const { id } = customer;
    const ledger = buildCustomerLedger(customer, salesOf.get(id) ?? [], paymentsOf.get(id) ?? []);
    return { customer, ledger };
  });
  const entries = ledgers.map(({ customer: { id, name }, ledger }) => ({ id, name, ledger }));
  return {
    ledgers,
    ledgerById: new Map(ledgers.map((entry) => [entry.customer.id, entry])),
    portfolio: summarizeReceivables(entries, overdueDays, new Date().toISOString()),
  };
}
