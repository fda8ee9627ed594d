import { compareByName } from "#catalog/nameRules";
import { inTimeOrder } from "#core/calendar";
import { type Cents, sumCents, toCentsOrZero } from "#core/db/money/cents";
import type { Customer } from "#core/db/records/customer";
import type { IsoTime } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { groupByCustomer } from "../groupByCustomerRules";

export const purchasedCents = (sales: readonly Sale[]): Cents =>
  sumCents(sales.map(({ totalAmount }) => toCentsOrZero(totalAmount)));

/** What a customer bought and kept. */
export interface CustomerPurchases {
  readonly customer: Customer;
  readonly purchases: number;
  readonly purchased: Cents;
  readonly lastPurchaseAt: IsoTime | null;
}

/** In the order of the names. */
export function customerPurchaseStats(
  customers: readonly Customer[],
  sales: readonly Sale[],
): CustomerPurchases[] {
  const completed = groupByCustomer(sales.filter(({ status }) => status === "COMPLETED"));
  return customers
    .map((customer) => {
      const own = completed.get(customer.id) ?? [];
      const times = own.map(({ createdAt }) => createdAt).sort(inTimeOrder);
      return {
        customer,
        purchases: own.length,
        purchased: purchasedCents(own),
        lastPurchaseAt: times.at(-1) ?? null,
      };
    })
    .sort((a, b) => compareByName(a.customer, b.customer));
}
