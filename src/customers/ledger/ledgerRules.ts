import { inTimeOrder } from "#core/calendar";
import {
  type Cents,
  centsToSoles,
  type Soles,
  subtractCents,
  sumCents,
  toCentsOrZero,
} from "#core/db/money/cents";
import { subtractSoles, sumSoles } from "#core/db/money/soles";
import type { Customer, CustomerPayment } from "#core/db/records/customer";
import type { CustomerId, IsoTime, SaleId } from "#core/db/records/ids";
import type { Sale } from "#core/db/records/sale";
import { formatDocumentNumber } from "#einvoice/documentSeriesRules";
import { groupByCustomer } from "../groupByCustomerRules";

/** Debt from before the records that explain it. */
export interface CreditOpening {
  readonly amount: Soles;
  readonly date: IsoTime;
}

/** A sale on credit of which something is still to be paid. */
export interface OpenCredit {
  /** Null for what no sale explains, as the debt from before. */
  readonly saleId: SaleId | null;
  readonly label: string;
  readonly date: IsoTime;
  readonly total: Soles;
  readonly paid: Soles;
  readonly balance: Soles;
}

export interface CreditLedger {
  /** The debt from before first, then the oldest first. */
  readonly openCredits: readonly OpenCredit[];
  /** What the customer owes. */
  readonly balance: Soles;
  /** What he paid beyond all he took. */
  readonly favorBalance: Soles;
  readonly creditTotal: Soles;
  readonly paidTotal: Soles;
  readonly oldestOpenDate: IsoTime | null;
}

export interface CustomerLedger {
  readonly customer: Customer;
  readonly ledger: CreditLedger;
}

type CreditSale = Pick<
  Sale,
  | "id"
  | "customerId"
  | "series"
  | "correlative"
  | "createdAt"
  | "status"
  | "totalAmount"
  | "paymentMethod"
  | "payments"
>;

type Payment = Pick<CustomerPayment, "customerId" | "amount" | "createdAt">;

/** How much of the sale the customer took on credit. */
export const saleCreditAmount = (sale: CreditSale): Soles => centsToSoles(creditCentsOf(sale));

function creditCentsOf(sale: CreditSale): Cents {
  if (sale.status !== "COMPLETED" || !sale.customerId || !isPaidOnCredit(sale)) return 0;
  const lines = sale.payments?.filter(({ method }) => method === "CREDIT") ?? [];
  if (lines.length > 0) return sumCents(lines.map(({ amount }) => toCentsOrZero(amount)));
  return sale.paymentMethod === "CREDIT" ? toCentsOrZero(sale.totalAmount) : 0;
}

/** The ways to pay a sale of which credit can be a part: an index finds such sales. */
export const creditPaymentMethods = ["CREDIT", "MIXED"] as const satisfies readonly string[];

const isPaidOnCredit = ({ paymentMethod }: Pick<Sale, "paymentMethod">): boolean =>
  (creditPaymentMethods as readonly string[]).includes(paymentMethod);

/** NV01-000012 */
export const creditItemLabel = ({
  series,
  correlative,
}: Pick<Sale, "series" | "correlative">): string =>
  series && correlative ? formatDocumentNumber(series, correlative) : "Fiado";

/** What a customer took and paid: his payments cover the oldest credits first, whenever they were made. */
export function creditLedger(
  customerId: CustomerId,
  sales: readonly CreditSale[],
  payments: readonly Payment[],
  opening?: CreditOpening,
): CreditLedger {
  const taken = sales
    .filter((sale) => sale.customerId === customerId)
    .map((sale) => ({ sale, date: sale.createdAt, total: creditCentsOf(sale) }));
  const before = opening && {
    label: "Saldo anterior",
    date: opening.date,
    total: toCentsOrZero(opening.amount),
  };
  const own = payments.filter((payment) => payment.customerId === customerId);
  const paidNet = sumCents(own.map(({ amount }) => toCentsOrZero(amount)));
  const paidTotal = Math.max(0, paidNet);
  const credits: Credit[] = paidNet < 0 ? [givenTooMuch(own, -paidNet), ...taken] : taken;
  credits.sort((a, b) => inTimeOrder(a.date, b.date));
  const items = [...(before ? [before] : []), ...credits].filter(({ total }) => total > 0);

  let unspent = paidTotal;
  const openCredits: OpenCredit[] = [];
  for (const item of items) {
    const paid = Math.min(item.total, unspent);
    unspent = subtractCents(unspent, paid);
    if (paid < item.total) openCredits.push(openCredit(item, paid));
  }
  return {
    openCredits,
    balance: sumSoles(openCredits.map(({ balance }) => balance)),
    favorBalance: centsToSoles(unspent),
    creditTotal: centsToSoles(sumCents(items.map(({ total }) => total))),
    paidTotal: centsToSoles(paidTotal),
    oldestOpenDate: openCredits[0]?.date ?? null,
  };
}

/** He got back more than he ever paid, at two tills that didn't know of each other: he owes it. */
const givenTooMuch = (payments: readonly Payment[], total: Cents): Credit => ({
  label: "Devuelto de más",
  date:
    payments
      .filter(({ amount }) => amount < 0)
      .map(({ createdAt }) => createdAt)
      .sort(inTimeOrder)
      .at(-1) ?? "",
  total,
});

interface Credit {
  /** None for what no sale explains, which has a label instead. */
  readonly sale?: CreditSale;
  readonly label?: string;
  readonly date: IsoTime;
  readonly total: Cents;
}

const openCredit = ({ sale, label = "", date, total }: Credit, paid: Cents): OpenCredit => ({
  saleId: sale?.id ?? null,
  label: sale ? creditItemLabel(sale) : label,
  date,
  total: centsToSoles(total),
  paid: centsToSoles(paid),
  balance: centsToSoles(subtractCents(total, paid)),
});

/** The part of a stored balance that sales and payments don't explain. */
export const derivedOpeningBalance = (
  storedBalance: Soles,
  { creditTotal, paidTotal }: Pick<CreditLedger, "creditTotal" | "paidTotal">,
): Soles => Math.max(0, subtractSoles(storedBalance, subtractSoles(creditTotal, paidTotal)));

/** The ledger with the customer's debt from before, or with what it must have been while nobody has fixed it. */
export function buildCustomerLedger(
  customer: Customer,
  sales: readonly CreditSale[],
  payments: readonly Payment[],
): CreditLedger {
  const { id, creditOpeningBalance, creditOpeningAt, createdAt } = customer;
  if (creditOpeningBalance !== undefined) {
    const opening = { amount: creditOpeningBalance, date: creditOpeningAt ?? createdAt };
    return creditLedger(id, sales, payments, opening);
  }
  const explained = creditLedger(id, sales, payments);
  const amount = derivedOpeningBalance(customer.currentBalance ?? 0, explained);
  return amount > 0 ? creditLedger(id, sales, payments, { amount, date: createdAt }) : explained;
}

/** Everybody's ledger, debtors or not, in the customers' order. All of the store's sales and payments must be here. */
export function buildCustomerLedgers(
  customers: readonly Customer[],
  sales: readonly CreditSale[],
  payments: readonly Payment[],
): CustomerLedger[] {
  const salesByCustomer = groupByCustomer(sales.filter(isPaidOnCredit));
  const paymentsByCustomer = groupByCustomer(payments);
  return customers.map((customer) => ({
    customer,
    ledger: buildCustomerLedger(
      customer,
      salesByCustomer.get(customer.id) ?? [],
      paymentsByCustomer.get(customer.id) ?? [],
    ),
  }));
}
