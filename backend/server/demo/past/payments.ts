import type { Soles } from "#core/db/money/cents";
import { exchangeRateOf } from "#core/db/money/exchangeRate";
import { subtractSoles } from "#core/db/money/soles";
import type { Currency } from "#core/db/records/sale";
import type { Tenant } from "#core/db/records/tenant";
import {
  buildCurrencyDetails,
  resolvePaymentMethod,
  totalInCurrency,
} from "#pos/counter/checkout/checkoutRules";
import {
  type CheckoutMethod,
  changeOf,
  type PaymentLine,
  paidAmount,
} from "#pos/counter/checkout/paymentEntryRules";
import type { SeededRandom } from "./seededRandom";

type WayToPay = CheckoutMethod | "MIXED" | "DOLLARS";

const ways: readonly { readonly way: WayToPay; readonly weight: number }[] = [
  { way: "CASH", weight: 52 },
  { way: "YAPE", weight: 27 },
  { way: "CARD", weight: 12 },
  { way: "MIXED", weight: 6 },
  { way: "DOLLARS", weight: 3 },
];

/** How a customer pays a ticket, as the checkout hands it over. */
export function payTicket(total: Soles, store: Tenant, random: SeededRandom) {
  const way = random.pickByWeight(ways, ({ weight }) => weight)?.way ?? "CASH";
  const currency: Currency = way === "DOLLARS" && total >= 10 ? "USD" : "PEN";
  const rate = exchangeRateOf(store);
  const owed = totalInCurrency(total, currency, rate);
  const lines = amountsOf(way, owed, currency, random).map(
    ([method, amount]): PaymentLine => ({ id: random.uuid(), method, amount }),
  );
  const paid = paidAmount(lines);
  const change = changeOf(paid, owed);
  return {
    ...resolvePaymentMethod(lines, currency),
    change,
    currencyDetails: buildCurrencyDetails(currency, rate, paid, change),
  };
}

function amountsOf(
  way: WayToPay,
  owed: number,
  currency: Currency,
  random: SeededRandom,
): (readonly [CheckoutMethod, number])[] {
  if (way === "YAPE" || way === "CARD") return [[way, owed]];
  const byWallet = Math.floor(owed / 2);
  if (way !== "MIXED" || byWallet === 0) return [["CASH", handedOver(owed, currency, random)]];
  const inCash = handedOver(subtractSoles(owed, byWallet), currency, random);
  return [
    [random.pick(["YAPE", "YAPE", "CARD"]), byWallet],
    ["CASH", inCash],
  ];
}

const bills = [5, 10, 20, 50, 100, 200];

/** The exact amount, or the bill that the customer has. Nobody carries American cents. */
function handedOver(owed: number, currency: Currency, random: SeededRandom): number {
  const bill = bills.find((value) => value >= owed);
  return bill === undefined || (currency === "PEN" && random.chance(0.4)) ? owed : bill;
}
