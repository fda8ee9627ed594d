import type { Soles } from "#core/db/money/cents";
import {
  centsDifference,
  convertAtRate,
  divideSoles,
  moneyText,
  subtractSoles,
} from "#core/db/money/soles";
import type {
  Currency,
  CustomerDocumentType,
  DocumentType,
  Sale,
  SalePayment,
} from "#core/db/records/sale";
import { checkCustomerDocument } from "#einvoice/customerDocumentRules";
import { coinsForDollars } from "#pos/sales/paymentSplitRules";
import { changeOf, isPaidInFull, type PaymentLine, paidAmount } from "./paymentEntryRules";

export const currencySymbols: Readonly<Record<Currency, string>> = { PEN: "S/", USD: "$" };

export const totalInCurrency = (total: number, currency: Currency, rate: number): number =>
  currency === "USD" ? divideSoles(total, rate) : total;

/** An amount of the checkout in its other currency. */
export const equivalentAmount = (amount: number, currency: Currency, rate: number): number =>
  currency === "USD" ? convertAtRate(amount, rate) : divideSoles(amount, rate);

/** An amount in the currency that isn't the one of the checkout. */
export const otherCurrencyText = (amount: number, currency: Currency): string =>
  currency === "USD" ? `${moneyText(amount)} PEN` : `${moneyText(amount, "$")} USD`;

interface CheckoutClaim {
  readonly lines: readonly SalePayment[];
  readonly currency: Currency;
  /** What is owed, in that currency and in soles. */
  readonly effectiveTotal: number;
  readonly total: number;
  readonly documentType: DocumentType;
  readonly customerDoc?: string | undefined;
  /** Told for a boleta. */
  readonly customerDocType?: CustomerDocumentType | undefined;
  readonly customerName?: string | undefined;
}

export interface CheckoutProblem {
  readonly message: string;
  /** It is put right in the customer's fields. */
  readonly isAboutCustomer: boolean;
}

/** Nobody hands out coins for a wallet or a card. */
export function isChangeFromCash(lines: readonly SalePayment[], effectiveTotal: number): boolean {
  const cash = paidAmount(lines.filter(({ method }) => method === "CASH"));
  return centsDifference(changeOf(paidAmount(lines), effectiveTotal), cash) <= 0;
}

export const onlyCashGivesChange = "El vuelto solo puede salir del efectivo";

/**
 * Change for dollars is given in soles, and a slip in the dollars makes much of it. Says so where the drawer doesn't hold
 * that much; the sale is charged all the same, since the soles can come from elsewhere.
 */
export function missingChangeText(
  lines: readonly SalePayment[],
  { exchangeRate, effectiveTotal }: Pick<Sale, "exchangeRate"> & { effectiveTotal: number },
  inDrawer: Soles,
): string | null {
  if (!isChangeFromCash(lines, effectiveTotal)) return null;
  const soles = coinsForDollars(changeOf(paidAmount(lines), effectiveTotal), exchangeRate);
  if (soles === 0 || centsDifference(soles, inDrawer) <= 0) return null;
  return `En la caja hay ${moneyText(inDrawer)}: no alcanza para dar ${moneyText(soles)} de vuelto. Revisa cuántos dólares recibiste.`;
}

/** The first thing that keeps the sale from being charged. */
export function validateCheckoutPayment(claim: CheckoutClaim): CheckoutProblem | null {
  const { lines, effectiveTotal } = claim;
  const paid = paidAmount(lines);
  if (!isPaidInFull(paid, effectiveTotal)) {
    const text = (amount: number) => moneyText(amount, currencySymbols[claim.currency]);
    const missing = subtractSoles(effectiveTotal, paid);
    const message = `Falta dinero: El total es ${text(effectiveTotal)} y has ingresado ${text(paid)}. Falta cubrir ${text(missing)}.`;
    return { message, isAboutCustomer: false };
  }
  if (!isChangeFromCash(lines, effectiveTotal)) {
    return { message: onlyCashGivesChange, isAboutCustomer: false };
  }
  const message = checkCustomerDocument(
    claim.documentType,
    claim.total,
    claim.customerDoc,
    claim.customerName,
    claim.customerDocType,
  );
  return message ? { message, isAboutCustomer: true } : null;
}

/** The lines that pay something, and what the sale counts as. No wallet's app shows dollars: they are a transfer. */
export function resolvePaymentMethod(
  lines: readonly PaymentLine[],
  currency: Currency,
): { method: Sale["paymentMethod"]; payments: readonly SalePayment[] } {
  const payments = lines
    .filter(({ amount }) => amount > 0)
    .map((line): SalePayment => {
      const isTransfer = currency === "USD" && line.method === "YAPE";
      return isTransfer ? { ...line, method: "TRANSFER" } : line;
    });
  const method = payments.length > 1 ? "MIXED" : (payments[0]?.method ?? "CASH");
  return { method, payments };
}

type CurrencyDetails = Required<
  Pick<
    Sale,
    "currency" | "exchangeRate" | "amountPaidUSD" | "amountPaidPEN" | "changeUSD" | "changePEN"
  >
>;

/** The payment in both currencies, whichever it was made in. */
export function buildCurrencyDetails(
  currency: Currency,
  exchangeRate: number,
  paid: number,
  change: number,
): CurrencyDetails {
  const paidElsewhere = equivalentAmount(paid, currency, exchangeRate);
  const changeElsewhere = equivalentAmount(change, currency, exchangeRate);
  return currency === "USD"
    ? {
        currency,
        exchangeRate,
        amountPaidUSD: paid,
        amountPaidPEN: paidElsewhere,
        changeUSD: change,
        changePEN: changeElsewhere,
      }
    : {
        currency,
        exchangeRate,
        amountPaidUSD: paidElsewhere,
        amountPaidPEN: paid,
        changeUSD: changeElsewhere,
        changePEN: change,
      };
}
