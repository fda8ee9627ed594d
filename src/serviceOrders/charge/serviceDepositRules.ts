import { type Cents, subtractCents, sumCents } from "#core/db/money/cents";
import type { ServiceOrderLine } from "#core/db/records/serviceOrder";
import { isLineChargeable, lineNetCents } from "../lines/serviceLineRules";
import { typedCents } from "../typedCentsRules";

/** How much more somebody may leave. */
export function remainingForDepositCents(
  lines: readonly ServiceOrderLine[],
  unappliedCents: Cents,
): Cents {
  const open = lines.filter((line) => isLineChargeable(line) && !line.saleId);
  return Math.max(0, subtractCents(sumCents(open.map(lineNetCents)), unappliedCents));
}

/** What somebody leaves, as typed. */
export function depositInput(text: string): Cents {
  const amount = typedCents(text);
  if (amount === null) throw new Error("Escribe un monto como 50 o 50.50.");
  if (amount <= 0) throw new Error("Escribe un monto mayor a cero.");
  return amount;
}
