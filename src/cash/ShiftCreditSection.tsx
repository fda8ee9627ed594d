import { serviceRegistry } from "#app/serviceRegistry";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { Soles } from "#core/db/money/cents";
import { sumSoles } from "#core/db/money/soles";
import type { CashShift } from "#core/db/records/cashShift";
import type { CustomerPayment } from "#core/db/records/customer";
import { ShiftSection } from "./ShiftSection";
import { SummaryLine } from "./SummaryLine";

const methodNames: Readonly<Record<CustomerPayment["paymentMethod"], string>> = {
  CASH: "Efectivo (ya está en Entradas)",
  YAPE: "Yape / Plin",
  CARD: "Tarjeta",
};

interface ShiftCreditSectionProps {
  shift: CashShift;
  /** Of the shift alone, whatever it took back of others. */
  creditSales: Soles;
}

/** What customers took on credit during a shift, and what they paid of their debts. Nothing when there was neither. */
export function ShiftCreditSection({ shift, creditSales }: ShiftCreditSectionProps) {
  const { id, tenantId } = shift;
  const payments =
    useLiveQuery(
      () => serviceRegistry.customers.getShiftPayments(tenantId, id).catch(() => []),
      [tenantId, id],
    ) ?? [];
  if (creditSales <= 0 && payments.length === 0) return null;

  const paid = payments.filter(({ amount }) => amount > 0);
  const paidBy = (method: string) =>
    sumSoles(paid.flatMap((one) => (one.paymentMethod === method ? one.amount : [])));
  const givenBack = payments.filter(({ amount }) => amount < 0);
  return (
    <ShiftSection title="Fiados y abonos del turno">
      {creditSales > 0 && (
        <SummaryLine label="Fiado (por cobrar, no entra a caja)" amount={creditSales} />
      )}
      {Object.entries(methodNames).map(([method, label]) => {
        const amount = paidBy(method);
        return amount > 0 && <SummaryLine key={method} label={`Abonos ${label}`} amount={amount} />;
      })}
      {givenBack.length > 0 && (
        <SummaryLine
          label="Abonos anulados y devoluciones"
          amount={sumSoles(givenBack.map(({ amount }) => -amount))}
          kind="minus"
        />
      )}
      {payments.length > 0 && (
        <SummaryLine
          label={`Abonos de clientes (${paid.length})`}
          amount={sumSoles(payments.map(({ amount }) => amount))}
          kind="total"
        />
      )}
    </ShiftSection>
  );
}
