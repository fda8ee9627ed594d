import type { Soles } from "#core/db/money/cents";
import { centsDifference, moneyText } from "#core/db/money/soles";
import type { CustomerPayment } from "#core/db/records/customer";

/** Two tills that void one payment write the same record, so that it counts once. */
export const paymentVoidId = (paymentId: string): string => `void-${paymentId}`;

interface PaymentVoidCheck {
  readonly reason: string;
  readonly amount: Soles;
  /** What this device has of the payment and its void. */
  readonly stored: readonly (CustomerPayment | undefined)[];
  /** What the drawer must hold, where it pays. */
  readonly inDrawer: Soles | null;
}

/** Throws what keeps a payment from being taken back. */
export function checkPaymentVoid({ reason, amount, stored, inDrawer }: PaymentVoidCheck): void {
  const [payment, earlierVoid] = stored;
  if (!payment || amount <= 0) throw new Error("Este movimiento no se puede anular.");
  if (earlierVoid) throw new Error("Este abono ya fue anulado.");
  if (!reason.trim()) throw new Error("Escribe el motivo: queda en la auditoría.");
  checkDrawerHolds(amount, inDrawer);
}

interface RefundCheck {
  readonly amount: Soles;
  readonly favorBalance: Soles;
  /** What the drawer must hold, where it pays. */
  readonly inDrawer: Soles | null;
}

/** Throws what keeps the store from giving this much back. */
export function checkRefund({ amount, favorBalance, inDrawer }: RefundCheck): void {
  if (amount <= 0) throw new Error("El monto a devolver debe ser mayor a cero.");
  if (centsDifference(amount, favorBalance) > 0) {
    throw new Error(
      `No se puede devolver más de lo que tiene a su favor (${moneyText(favorBalance)}).`,
    );
  }
  checkDrawerHolds(amount, inDrawer);
}

function checkDrawerHolds(amount: Soles, inDrawer: Soles | null): void {
  if (inDrawer !== null && centsDifference(amount, inDrawer) > 0) {
    throw new Error(`No hay tanto efectivo en la caja: hay ${moneyText(inDrawer)}.`);
  }
}

/** Without payments that were voided, and without what voided them. */
export function standingPayments(payments: readonly CustomerPayment[]): CustomerPayment[] {
  const voided = new Set(payments.flatMap(({ voidsPaymentId }) => voidsPaymentId ?? []));
  return payments.filter(({ id, voidsPaymentId }) => !voidsPaymentId && !voided.has(id));
}
