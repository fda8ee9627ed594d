import { normalizeMobile } from "#access/signUp/signupRules";
import { displayDate, limaDate } from "#core/calendar";
import { formatSoles } from "#core/db/money/soles";
import { chatLinkAddress } from "#documents/receiptSettings";
import type { CreditLedger } from "./ledgerRules";

interface DebtReminder {
  readonly customerName: string;
  readonly phone: string | undefined;
  readonly businessName: string;
  readonly ledger: Pick<CreditLedger, "balance" | "oldestOpenDate">;
}

/** Opens a conversation with the debtor and the reminder ready to send; null without a debt or a valid mobile number. */
export function debtReminderLink(reminder: DebtReminder): string | null {
  const { customerName, phone = "", businessName, ledger } = reminder;
  const mobile = normalizeMobile(phone);
  if (!mobile || ledger.balance <= 0 || !ledger.oldestOpenDate) return null;

  const firstName = customerName.trim().split(/\s+/)[0] || "cliente";
  const business = businessName.trim() || "tu tienda";
  const since = displayDate(limaDate(ledger.oldestOpenDate));
  const text = `Hola ${firstName}, te saluda ${business}. Tienes un saldo pendiente de S/ ${formatSoles(ledger.balance)} desde el ${since}. Puedes acercarte a pagar cuando gustes. Gracias.`;
  return `${chatLinkAddress}51${mobile}?text=${encodeURIComponent(text)}`;
}
