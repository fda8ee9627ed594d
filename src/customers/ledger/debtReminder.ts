import { displayDate, limaDate } from "#core/calendar";
import { formatSoles } from "#core/db/money/soles";
import type { Customer } from "#core/db/records/customer";
import { customerChatLink } from "../customerChatLink";
import { customerGreeting } from "../customerGreetingRules";
import type { CreditLedger } from "./ledgerRules";

interface DebtReminder {
  readonly customer: Pick<Customer, "name" | "phone" | "documentNumber">;
  readonly businessName: string;
  readonly ledger: Pick<CreditLedger, "balance" | "oldestOpenDate">;
}

/** Opens a conversation with the debtor and the reminder ready to send; null without a debt or a valid mobile number. */
export function debtReminderLink(reminder: DebtReminder): string | null {
  const { customer, businessName, ledger } = reminder;
  if (ledger.balance <= 0 || !ledger.oldestOpenDate) return null;
  const greeting = customerGreeting(customer, businessName);
  const since = displayDate(limaDate(ledger.oldestOpenDate));
  return customerChatLink(
    customer.phone,
    `${greeting} Tienes un saldo pendiente de S/ ${formatSoles(ledger.balance)} desde el ${since}. Puedes acercarte a pagar cuando gustes. Gracias.`,
  );
}
