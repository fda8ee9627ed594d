import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { moneyText } from "#core/db/money/soles";
import type { SalesKpis } from "./salesKpiRules";

export function SalesKpiGrid({ kpis }: { kpis: SalesKpis }) {
  const validSales = kpis.totalCount === 1 ? "venta válida" : "ventas válidas";
  const voids = kpis.cancelledCount === 1 ? "anulación" : "anulaciones";
  return (
    <KpiBand>
      <KpiCard
        label="Venta total"
        value={moneyText(kpis.totalAmount)}
        detail={`${kpis.totalCount} ${validSales}`}
        variant="brand"
      />
      <KpiCard
        label="Ticket promedio"
        value={moneyText(kpis.averageTicket)}
        detail="Por comprobante"
      />
      <KpiCard
        label="Efectivo"
        value={moneyText(kpis.cashTotal)}
        detail="Ventas en efectivo, sin fondo inicial"
      />
      <KpiCard
        label="Yape / Plin"
        value={moneyText(kpis.yapeTotal)}
        detail="Billeteras digitales QR"
      />
      <KpiCard label="Tarjetas" value={moneyText(kpis.cardTotal)} detail="Terminales y POS" />
      <KpiCard
        label="SUNAT / Fiscal"
        value={`${kpis.boletasCount}\u00a0Bol. · ${kpis.facturasCount}\u00a0Fact.`}
        detail={`${kpis.cancelledCount} ${voids}`}
      />
    </KpiBand>
  );
}
