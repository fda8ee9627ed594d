import { serviceRegistry } from "#app/serviceRegistry";
import { Notice } from "#app/widgets/Notice";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { Soles } from "#core/db/money/cents";
import { moneyText } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import { type DigitalKind, digitalAccounts } from "./shiftFigureRules";
import { paidDebtsOf } from "./shiftTotalsRules";

interface PaidElsewhereNoticeProps {
  kind: DigitalKind;
  shift: CashShift;
}

/** What was paid past this drawer counts in another shift or in none, but may be part of what the cashier reads. */
export function PaidElsewhereNotice({ kind, shift }: PaidElsewhereNoticeProps) {
  const { tenantId, openedAt } = shift;
  const payments = useLiveQuery(
    () => serviceRegistry.customers.getPaymentsPastDrawers(tenantId, openedAt).catch(() => []),
    [tenantId, openedAt],
  );
  const others = useLiveQuery(
    () => serviceRegistry.shifts.getDigitalOfOthers(shift).catch(() => undefined),
    [shift],
  );
  const pastDrawers = paidDebtsOf(payments ?? [])[kind];
  const atOthers = others?.[kind] ?? 0;
  const { inSentence, source, shared } = digitalAccounts[kind];
  return (
    <>
      {pastDrawers !== 0 && (
        <Notice>
          Desde que se abrió este turno se {happened(pastDrawers)} además{" "}
          {moneyText(Math.abs(pastDrawers))} por {inSentence} fuera de caja, por ejemplo desde un
          celular: {advice(pastDrawers)} lo que muestra {source}.
        </Notice>
      )}
      {atOthers !== 0 && (
        <Notice>
          Las otras cajas {happened(atOthers)} {moneyText(Math.abs(atOthers))} por {inSentence}{" "}
          desde que se abrió este turno: si usan {shared}, {advice(atOthers)} lo que muestra{" "}
          {source}.
        </Notice>
      )}
    </>
  );
}

// Payments from before the shift may have been voided since.
const happened = (amount: Soles) => (amount > 0 ? "cobraron" : "devolvieron");
const advice = (amount: Soles) => (amount > 0 ? "réstalos de" : "súmalos a");
