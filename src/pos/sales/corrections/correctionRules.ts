import type { Authorization, Authorizer } from "#access/approvals/approvalRules";
import { moneyText, sumSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { SaleId, UserId } from "#core/db/records/ids";
import type { PaymentMethod, Sale, SaleCancellation } from "#core/db/records/sale";
import type { User } from "#core/db/records/user";
import {
  dollarChangeOf,
  saleAmountInPaymentCurrency,
  salePaymentLines,
  shiftPaymentSplit,
  withSinglePaymentMethod,
} from "../paymentSplitRules";
import { paymentMethodLabels } from "../saleTextRules";

/** What taking a sale back and correcting its payment have in common. */
export interface CancelSaleRequest {
  readonly saleId: SaleId;
  readonly reason: string;
  readonly authorization?: Authorization | undefined;
  /** The one in which somebody works here; null when an approved request is carried out. */
  readonly currentShift: CashShift | null;
  readonly currentUser: User | null;
}

export interface ChangePaymentRequest extends CancelSaleRequest {
  readonly newMethod: PaymentMethod;
}

export interface VoidedSale {
  readonly cancellation: SaleCancellation;
  /** As long as this device has it. */
  readonly sale: Sale | undefined;
}

/** Throws what keeps the sale from being taken back. */
export function checkCancellation({ reason }: Pick<CancelSaleRequest, "reason">): void {
  if (!reason.trim()) {
    throw new Error("El motivo de anulación es estrictamente obligatorio para auditoría.");
  }
}

type PaidSale = Pick<Sale, "currency" | "paymentMethod">;

const isCashInDollars = ({ currency, paymentMethod }: PaidSale): boolean =>
  currency === "USD" && paymentMethod === "CASH";

/** How a sale was paid. Cash in dollars has a drawer of its own. */
export const paidByLabel = (sale: PaidSale): string =>
  isCashInDollars(sale) ? "Dólares" : paymentMethodLabels[sale.paymentMethod];

/** Cash is corrected to cash only where what went down as dollars were soles. */
export const isPaidBy = (sale: PaidSale, method: PaymentMethod): boolean =>
  method === sale.paymentMethod && !isCashInDollars(sale);

/** Throws what is wrong with the correction of how the sale was paid. */
export function checkPaymentChange(
  sale: PaidSale,
  { newMethod, reason }: Pick<ChangePaymentRequest, "newMethod" | "reason">,
): void {
  if (isPaidBy(sale, newMethod)) {
    throw new Error("Debes seleccionar un método de pago distinto al actual.");
  }
  if (!reason.trim()) {
    throw new Error("El motivo de corrección es estrictamente obligatorio para auditoría.");
  }
}

/** The sale as it was paid in truth. Dollars in cash that are corrected to cash were soles. */
export function repaidSale(sale: Sale, newMethod: PaymentMethod, paymentId: string): Sale {
  const wasSoles = newMethod === "CASH" && isCashInDollars(sale);
  const paid: Sale = wasSoles ? { ...sale, currency: "PEN" } : sale;
  return withSinglePaymentMethod(paid, newMethod, paymentId);
}

/** "Yape", or "Efectivo S/ 2.00 + Yape S/ 4.00": each part goes back the way it came. */
export function paidPartsText(sale: Sale): string {
  const parts = salePaymentLines(sale);
  if (parts.length < 2) return paymentMethodLabels[sale.paymentMethod];
  return parts
    .map(({ method, amount }) => `${paymentMethodLabels[method]} ${moneyText(amount)}`)
    .join(" + ");
}

/** The bills with which a sale was paid in dollars, and the soles that the customer got back for them. */
function dollarsReceived(sale: Sale) {
  const change = dollarChangeOf(sale);
  const bills = sumSoles([shiftPaymentSplit(sale).cashUSD, change?.USD ?? 0]);
  return { bills, change: change?.PEN ?? 0 };
}

/** What changes hands when such a sale is taken back: its total says nothing of that. Null where it was paid otherwise. */
export function dollarRefundText(sale: Sale): string | null {
  const { bills, change } = dollarsReceived(sale);
  if (bills === 0) return null;
  const back = change > 0 ? ` y recibe ${moneyText(change)} de su vuelto` : "";
  return `El cliente pagó en dólares: devuélvele ${moneyText(bills, "$")}${back}.`;
}

/** What that moves. The change for dollars came out of the soles. */
export function paymentChangeText(sale: Sale, newMethod: PaymentMethod): string {
  const { currency, totalAmount } = sale;
  const total = moneyText(totalAmount);
  const from = paidByLabel(sale);
  const to = paymentMethodLabels[newMethod];
  if (isCashInDollars(sale)) {
    const { bills, change } = dollarsReceived(sale);
    const back = change > 0 ? `, volverán ${moneyText(change)} a ${paymentMethodLabels.CASH}` : "";
    return `Se restarán ${moneyText(bills, "$")} de ${from}${back} y se sumarán ${total} a ${to}`;
  }
  if (currency === "USD" && newMethod === "CASH") {
    const bills = moneyText(saleAmountInPaymentCurrency(sale), "$");
    return `Se restarán ${total} de ${from} y se sumarán ${bills} a Dólares`;
  }
  return `Se restarán ${total} de ${from} y se sumarán a ${to}`;
}

/** With the one who said yes; nobody where the store leaves it free. */
export type Authorized<Request> = Request & { readonly authorizer: Authorizer | null };

/** Who goes down as the one who did it. */
export function resolveCashier({ currentShift, currentUser }: CancelSaleRequest): {
  id: UserId;
  name: string;
} {
  const id = currentShift?.cashierId || currentUser?.id;
  if (!id) throw new Error("No se pudo identificar al cajero que realiza la operacion");
  return { id, name: currentShift?.cashierName || currentUser?.name || "Cajero" };
}

/** As records and events keep the yes. */
export const authorizerFields = ({ authorizer }: Authorized<unknown>) =>
  authorizer ? { authorizedByUserId: authorizer.id, authorizedByName: authorizer.name } : {};
