import { serviceRegistry } from "#app/serviceRegistry";
import { Notice } from "#app/widgets/Notice";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { moneyText } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import { type DigitalKind, digitalAccounts } from "./shiftFigureRules";
import { paidDebtsOf } from "./shiftTotalsRules";

interface PaidElsewhereNoticeProps {
  kind: DigitalKind;
  shift: CashShift;
}

/** What customers paid of their debts past every drawer counts in no shift, but is part of what the cashier reads. */
export function PaidElsewhereNotice({
  kind,
  shift: { tenantId, openedAt },
}: PaidElsewhereNoticeProps) {
  const payments = useLiveQuery(
    () => serviceRegistry.customers.getPaymentsPastDrawers(tenantId, openedAt).catch(() => []),
    [tenantId, openedAt],
  );
  const amount = paidDebtsOf(payments ?? [])[kind];
  const { inSentence, source } = digitalAccounts[kind];
  if (amount === 0) return null;
  // Payments from before the shift may have been voided since.
  const [happened, advice] =
    amount > 0 ? ["cobraron", "réstalos de"] : ["devolvieron", "súmalos a"];
  return (
    <Notice>
      Desde que se abrió este turno se {happened} además {moneyText(Math.abs(amount))} por{" "}
      {inSentence} fuera de caja, por ejemplo desde un celular: {advice} lo que muestra {source}.
    </Notice>
  );
}
