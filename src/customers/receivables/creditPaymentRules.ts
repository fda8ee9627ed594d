/*
 * Decides whether a payment towards a debt may be taken: isPayable answers from the amounts alone,
 * and checkCreditPayment builds on it, adds the shift rule and throws at the first rule broken.
 */
import type { Soles } from "#core/db/money/cents";
import { centsDifference, moneyText } from "#core/db/money/soles";
import type { CustomerPayment } from "#core/db/records/customer";

interface CreditPayment {
  readonly amount: Soles;
  readonly balance: Soles;
  readonly paymentMethod: CustomerPayment["paymentMethod"];
  readonly hasShift: boolean;
}

/**
 * Paying the exact balance is allowed: 50 of 50 passes, 50.01 does not.
 */
export const isPayable = ({ amount, balance }: Pick<CreditPayment, "amount" | "balance">) =>
  amount > 0 && centsDifference(amount, balance) <= 0;

/** Throws what keeps somebody from paying this much of what he owes. */
export function checkCreditPayment(payment: CreditPayment): void {
  const { amount, balance, paymentMethod, hasShift } = payment;
  if (amount <= 0) throw new Error("El abono debe ser mayor a cero.");
  // Amounts of zero or less have already thrown, so this message can speak of the balance.
  if (!isPayable(payment)) {
    throw new Error(`El abono no puede pasar lo que debe (${moneyText(balance)}).`);
  }
  if (paymentMethod === "CASH" && !hasShift) {
    throw new Error("Abre un turno de caja para cobrar un abono en efectivo.");
  }
}
