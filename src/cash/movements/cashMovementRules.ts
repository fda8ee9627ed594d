import type { Soles } from "#core/db/money/cents";
import { parseNumberInput, roundTo } from "#core/db/money/numbers";
import { centsDifference, commaThousandsError, moneyText } from "#core/db/money/soles";
import type { CashMovement, CashMovementReason } from "#core/db/records/cashShift";
import type { Currency } from "#core/db/records/sale";
import { needsDetail } from "./cashMovementReasonRules";

export interface TypedMovement {
  readonly type: CashMovement["type"];
  readonly currency: Currency;
  readonly amountText: string;
  readonly reason: CashMovementReason;
  readonly notes: string;
}

/** Reads the amount of a movement that `checkCashMovement` lets pass. */
export function movementAmount(typed: TypedMovement, available: number | null): number {
  const thousands = commaThousandsError(typed.amountText);
  if (thousands) throw new Error(thousands);
  const amount = parseNumberInput(typed.amountText);
  checkCashMovement({ ...typed, ...amountsOf(amount, typed.currency) }, available);
  return amount;
}

/** As a movement holds it. */
export const amountsOf = (
  amount: number,
  currency: Currency,
): Pick<CashMovement, "amount" | "amountUSD"> =>
  currency === "USD" ? { amount: 0, amountUSD: amount } : { amount };

/** More than a shop puts into its drawer at once. It may be a slip, so somebody should look again. */
export const isUnusualDeposit = (type: CashMovement["type"], amount: Soles): boolean =>
  type === "IN" && amount > 10_000;

/** Throws what is wrong with a movement, the amount first. */
export function checkCashMovement(
  movement: Pick<CashMovement, "type" | "amount" | "amountUSD" | "reason" | "notes">,
  /** What the drawer must hold of that currency now; null with no shift open. */
  available: number | null,
): void {
  const { type, amountUSD, reason, notes } = movement;
  const amount = amountUSD ?? movement.amount;
  const symbol = amountUSD === undefined ? "S/" : "$";
  if (!(amount > 0)) throw new Error(`Ingrese un monto valido mayor a ${symbol} 0.00`);
  if (amountUSD === undefined && amount !== roundTo(amount, 1)) {
    throw new Error("No hay monedas menores a S/ 0.10: escriba el monto sin céntimos sueltos.");
  }
  if (type === "OUT" && available !== null && centsDifference(amount, available) > 0) {
    throw new Error(
      `No puede retirar mas del efectivo disponible en caja (${moneyText(available, symbol)})`,
    );
  }
  if (needsDetail(reason) && !notes?.trim()) {
    throw new Error("Por favor indique el detalle o comprobante en las observaciones.");
  }
}
