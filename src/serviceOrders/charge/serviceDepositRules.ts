import { type Cents, subtractCents, sumCents, toCents } from "#core/db/money/cents";
import type { SaleId } from "#core/db/records/ids";
import type { ServiceOrderLine } from "#core/db/records/serviceOrder";
import type { CreditLedger } from "#customers/ledger/ledgerRules";
import { lineSaleIds } from "#pos/sales/chargedLineRules";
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

/** What stays in the customer's favour once his deposit has paid this much. Older debts come first. */
export function leftInFavorCents(
  total: Cents,
  unappliedCents: Cents,
  ledger: Pick<CreditLedger, "favorBalance"> | undefined,
): Cents {
  const own = ledger ? Math.min(unappliedCents, toCents(ledger.favorBalance)) : unappliedCents;
  return Math.max(0, subtractCents(own, total));
}

/** What the customer took on credit here and hasn't paid yet. */
export function owedCents(
  lines: readonly ServiceOrderLine[],
  { openCredits }: Pick<CreditLedger, "openCredits">,
): Cents {
  const saleIds = new Set<SaleId | null>(lines.flatMap(lineSaleIds));
  const here = openCredits.filter(({ saleId }) => saleIds.has(saleId));
  return sumCents(here.map(({ balance }) => toCents(balance)));
}

/** What somebody leaves, as typed. */
export function depositInput(text: string): Cents {
  const amount = typedCents(text);
  if (amount === null) throw new Error("Escribe un monto como 50 o 50.50.");
  if (amount <= 0) throw new Error("Escribe un monto mayor a cero.");
  return amount;
}
