import type { Soles } from "#core/db/money/cents";
import { parseNumberInput, roundTo } from "#core/db/money/numbers";
import { centsDifference, moneyText, refuseCommaThousands } from "#core/db/money/soles";
import type { CashMovement, CashMovementReason } from "#core/db/records/cashShift";
import { needsDetail } from "./cashMovementReasonRules";

export interface TypedMovement {
  readonly type: CashMovement["type"];
  readonly amountText: string;
  readonly reason: CashMovementReason;
  readonly notes: string;
}

/** Reads the amount of a movement that `checkCashMovement` lets pass. */
export function movementAmount(typed: TypedMovement, available: Soles | null): Soles {
  refuseCommaThousands(typed.amountText);
  const amount = parseNumberInput(typed.amountText);
  checkCashMovement({ ...typed, amount }, available);
  return amount;
}

/** More than a shop puts into its drawer at once. It may be a slip, so somebody should look again. */
export const isUnusualDeposit = (type: CashMovement["type"], amount: Soles): boolean =>
  type === "IN" && amount > 10_000;

/** Throws what is wrong with a movement, the amount first. */
export function checkCashMovement(
  { type, amount, reason, notes }: Pick<CashMovement, "type" | "amount" | "reason" | "notes">,
  /** What the drawer must hold now; null with no shift open. */
  available: Soles | null,
): void {
  if (!(amount > 0)) throw new Error("Ingrese un monto valido mayor a S/ 0.00");
  if (amount !== roundTo(amount, 1)) {
    throw new Error("No hay monedas menores a S/ 0.10: escriba el monto sin centimos sueltos.");
  }
  if (type === "OUT" && available !== null && centsDifference(amount, available) > 0) {
    throw new Error(
      `No puede retirar mas del efectivo disponible en caja (${moneyText(available)})`,
    );
  }
  if (needsDetail(reason) && !notes?.trim()) {
    throw new Error("Por favor indique el detalle o comprobante en las observaciones.");
  }
}
