import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { moneyText } from "#core/db/money/soles";
import { incomeTaxPercent } from "./files/settlementFileRules";
import type { TaxSummary } from "./taxSummaryRules";

export function TaxKpiCards({ summary }: { summary: TaxSummary }) {
  const { netIgvPayable, salesCount, purchasesCount, regime } = summary;
  const isPayable = netIgvPayable > 0;
  return (
    <KpiBand>
      <KpiCard
        label="Debito fiscal (IGV ventas)"
        value={moneyText(summary.totalSalesIgv)}
        detail={`${salesCount} comprobantes · Base ${moneyText(summary.totalSalesBase)}`}
      />
      <KpiCard
        label="Credito fiscal (IGV compras)"
        value={moneyText(summary.totalPurchasesIgv)}
        detail={`${purchasesCount} facturas · Base ${moneyText(summary.totalPurchasesBase)}`}
      />
      <KpiCard
        label={isPayable ? "IGV neto a pagar" : "IGV saldo a favor"}
        value={moneyText(Math.abs(netIgvPayable))}
        detail="Casilla 140 Form. 621"
        variant={isPayable ? "danger" : "success"}
      />
      <KpiCard
        label="Total estimado SUNAT"
        value={moneyText(summary.totalEstimatedTaxes)}
        detail={`Renta ${moneyText(summary.estimatedIncomeTax)} · ${regime} ${incomeTaxPercent(summary)}%`}
        variant="brand"
      />
    </KpiBand>
  );
}
