import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { IsoTime } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { mapInTurns } from "#core/inTurns";
import { namesToChoose } from "../directory/customerTextRules";
import { groupByCustomer } from "../groupByCustomerRules";
import { buildCustomerLedger } from "../ledger/ledgerRules";
import { summarizeReceivables } from "../ledger/receivablesRules";

/** Sales and payments must all be here. With thousands of customers it takes a moment, in which the screen answers. */
export async function addUpCredit(
  customers: readonly Customer[],
  sales: readonly Sale[],
  payments: readonly CustomerPayment[],
  overdueDays: number,
  now: IsoTime = new Date().toISOString(),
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
    /** Tells two of one name apart. */
    names: namesToChoose(customers),
    ledgerById: new Map(ledgers.map((entry) => [entry.customer.id, entry])),
    portfolio: summarizeReceivables(entries, overdueDays, now),
  };
}
