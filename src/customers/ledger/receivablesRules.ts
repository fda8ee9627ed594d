import { limaDaysBetween } from "#core/calendar";
import type { Soles } from "#core/db/money/cents";
import { sumSoles } from "#core/db/money/soles";
import type { CustomerId, IsoTime } from "#core/db/records/ids";
import type { CreditLedger } from "./ledgerRules";

export type DebtStatus = "SIN_DEUDA" | "AL_DIA" | "ATRASADO";

export const debtStatusLabels: Readonly<Record<DebtStatus, string>> = {
  SIN_DEUDA: "Sin deuda",
  AL_DIA: "Al día",
  ATRASADO: "Atrasado",
};

type Debt = Pick<CreditLedger, "balance" | "oldestOpenDate">;

/** A debt that is as old as the store allows is still in time; one day more and it is late. */
export function debtStatus(
  { balance, oldestOpenDate }: Debt,
  overdueDays: number,
  now: IsoTime,
): DebtStatus {
  if (balance <= 0 || !oldestOpenDate) return "SIN_DEUDA";
  return limaDaysBetween(oldestOpenDate, now) > overdueDays ? "ATRASADO" : "AL_DIA";
}

export interface Debtor {
  readonly customerId: CustomerId;
  readonly name: string;
  readonly balance: Soles;
  /** Calendar days in Peru since the oldest credit that isn't paid. */
  readonly days: number;
  readonly status: DebtStatus;
}

/** What a store's customers owe it. */
export interface Receivables {
  readonly totalReceivable: Soles;
  readonly debtorsCount: number;
  readonly overdueCount: number;
  /** Who has owed the longest comes first, among equals who owes the most. */
  readonly debtors: readonly Debtor[];
}

export interface ReceivablesEntry {
  readonly id: CustomerId;
  readonly name: string;
  readonly ledger: Debt;
}

export function summarizeReceivables(
  entries: readonly ReceivablesEntry[],
  overdueDays: number,
  now: IsoTime,
): Receivables {
  const debtors = entries
    .filter(({ ledger }) => ledger.balance > 0)
    .map(
      ({ id, name, ledger }): Debtor => ({
        customerId: id,
        name,
        balance: ledger.balance,
        days: ledger.oldestOpenDate ? limaDaysBetween(ledger.oldestOpenDate, now) : 0,
        status: debtStatus(ledger, overdueDays, now),
      }),
    )
    .sort((a, b) => b.days - a.days || b.balance - a.balance);
  return {
    totalReceivable: sumSoles(debtors.map(({ balance }) => balance)),
    debtorsCount: debtors.length,
    overdueCount: debtors.filter(({ status }) => status === "ATRASADO").length,
    debtors,
  };
}
