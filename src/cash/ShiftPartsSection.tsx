import { serviceRegistry } from "#app/serviceRegistry";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import { centsToSoles, sumCents } from "#core/db/money/cents";
import type { CashShift } from "#core/db/records/cashShift";
import { partPurchaseCostCents } from "#serviceOrders/lines/partCostRules";
import { ShiftSection } from "./ShiftSection";
import { SummaryLine } from "./SummaryLine";

/** What parts from outside took out of the drawer during a shift, and what was paid for them by phone. */
export function ShiftPartsSection({ shift }: { shift: CashShift }) {
  const { id, tenantId, openedAt, closedAt } = shift;
  const { servicePartPayments } = serviceRegistry;
  const movements =
    useLiveQuery(
      () => servicePartPayments.listShiftPartMovements(tenantId, id).catch(() => []),
      [tenantId, id],
    ) ?? [];
  const parts =
    useLiveQuery(
      () => servicePartPayments.listShiftDigitalParts(tenantId, openedAt, closedAt).catch(() => []),
      [tenantId, openedAt, closedAt],
    ) ?? [];

  return (
    <>
      {movements.length > 0 && (
        <ShiftSection title="Repuestos pagados con la caja (ya restados arriba)">
          {movements.map(({ id: key, notes, amount, type }) => (
            <SummaryLine
              key={key}
              label={notes || "Repuesto de servicio técnico"}
              amount={amount}
              kind={type === "OUT" ? "minus" : "plus"}
            />
          ))}
        </ShiftSection>
      )}
      {parts.length > 0 && (
        <ShiftSection title="Repuestos pagados por Yape (no cambian el cuadre)">
          {parts.map((line) => (
            <SummaryLine
              key={line.id}
              label={line.description}
              amount={centsToSoles(partPurchaseCostCents(line))}
            />
          ))}
          <SummaryLine
            label="Total pagado por Yape en repuestos"
            amount={centsToSoles(sumCents(parts.map(partPurchaseCostCents)))}
            kind="total"
          />
        </ShiftSection>
      )}
    </>
  );
}
