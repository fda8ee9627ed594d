import type { Soles } from "#core/db/money/cents";
import { centsDifference, subtractSoles, sumSoles } from "#core/db/money/soles";
import type { Sale } from "#core/db/records/sale";
import type { UserRole } from "#core/db/records/user";

/** What a new customer may owe when nobody who may decide it says otherwise. */
export const defaultCreditLimit: Soles = 200;

/** They set the limit of a customer, and allow a sale that passes it. */
export const creditLimitApproverRoles: readonly UserRole[] = ["SUPERADMIN", "ADMIN", "SUPERVISOR"];

export const approvesCreditLimit = (role: UserRole): boolean =>
  creditLimitApproverRoles.includes(role);

/** The first thing that keeps the sale from being one on credit, or null. */
export function validateCreditSale(
  sale: Pick<Sale, "paymentMethod" | "documentType" | "customerId" | "totalAmount" | "payments">,
): string | null {
  const { paymentMethod, documentType, customerId, totalAmount, payments } = sale;
  if (paymentMethod !== "CREDIT") return "Un fiado se registra con el metodo de pago credito";
  if (documentType !== "NOTA_VENTA") return "Un fiado solo se emite con nota de venta";
  if (!customerId) return "Un fiado necesita un cliente";
  if (centsDifference(totalAmount, 0) <= 0) return "El monto del fiado debe ser mayor a cero";
  if (payments.length === 0 || payments.some(({ method }) => method !== "CREDIT")) {
    return "Un fiado no lleva pagos de contado";
  }
  const amount = sumSoles(payments.map((payment) => payment.amount));
  if (centsDifference(amount, totalAmount) !== 0) return "El monto fiado no coincide con el total";
  return null;
}

export interface LimitCheck {
  readonly withinLimit: boolean;
  /** What the customer will owe. */
  readonly newBalance: Soles;
  /** How far that passes the limit; 0 within it. */
  readonly overBy: Soles;
}

/** Money that was paid ahead covers the sale first. Reaching the limit exactly is within it. */
export function checkCreditLimit(
  limit: Soles,
  balance: Soles,
  amount: Soles,
  favorBalance: Soles = 0,
): LimitCheck {
  const extra = subtractSoles(amount, Math.max(0, favorBalance));
  const newBalance = sumSoles([balance, Math.max(0, extra)]);
  const overBy = Math.max(0, subtractSoles(newBalance, Math.max(0, limit)));
  return { withinLimit: overBy === 0, newBalance, overBy };
}

export const overLimitMessage =
  "El fiado pasa el limite de credito del cliente: debe confirmarlo un administrador o supervisor.";
