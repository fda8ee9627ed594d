/*
 * Shows the totals of the cards it is given, added up by summarizeShiftOrders, so the caller's
 * filter decides what they cover. Hiding the sales removes that one figure; the amount still to be
 * charged stays, and turns to a warning above zero.
 */
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { formatMoney } from "#core/db/money/cents";
import { type ShiftOrderEntry, summarizeShiftOrders } from "./shiftOrderRules";

interface ShiftOrderSummaryProps {
  cards: readonly ShiftOrderEntry[];
  hidesSales: boolean;
}

/** What the shift's orders come to. */
export function ShiftOrderSummary({ cards, hidesSales }: ShiftOrderSummaryProps) {
  const { orders, paid, toChargeCents, salesCents } = summarizeShiftOrders(cards);
  return (
    <section aria-label="Resumen del turno">
      <KpiBand>
        <KpiCard label="Pedidos" value={orders} />
        <KpiCard label="Cobrados" value={paid} />
        <KpiCard
          label="Por cobrar"
          value={formatMoney(toChargeCents)}
          variant={toChargeCents > 0 ? "warning" : "default"}
        />
        {!hidesSales && <KpiCard label="Ventas" value={formatMoney(salesCents)} />}
      </KpiBand>
    </section>
  );
}
