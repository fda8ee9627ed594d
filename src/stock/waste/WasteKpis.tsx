import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { moneyText, readableOrZero, sumSoles } from "#core/db/money/soles";
import type { StockAdjustment } from "#core/db/records/stock";
import type { WasteList } from "./useWasteList";
import { lossesAmong, mostFrequentWasteReason, type WastePeriod } from "./wasteFigureRules";

const lossLabels: Readonly<Record<WastePeriod, string>> = {
  TODAY: "Pérdida (Hoy)",
  YESTERDAY: "Pérdida (Ayer)",
  WEEK: "Pérdida (7 Días)",
  MONTH: "Pérdida (30 Días)",
  ALL: "Pérdida Total",
};

/** What the period and today cost, whatever the search and the other filters leave in the list. */
export function WasteKpis({ list }: { list: WasteList }) {
  const { period } = list;
  const losses = lossesAmong(list.ofPeriod);
  const lossesToday = lossesAmong(list.ofToday);
  const isAll = period === "ALL";
  return (
    <KpiBand>
      <KpiCard
        label={lossLabels[period]}
        value={costOf(losses)}
        detail={
          isAll ? "Impacto financiero acumulado" : `${losses.length} registro(s) en este período`
        }
        variant="danger"
      />
      <KpiCard
        label="Registros de Merma"
        value={losses.length}
        detail={isAll ? "Eventos de baja asentados" : "Eventos en el período seleccionado"}
      />
      <KpiCard
        label="Mermas de Hoy"
        value={lossesToday.length}
        detail={`Pérdida hoy: ${costOf(lossesToday)}`}
        variant={lossesToday.length > 0 ? "warning" : "default"}
        pulse={lossesToday.length > 0}
      />
      <KpiCard
        label="Causa Frecuente"
        value={mostFrequentWasteReason(losses)}
        detail="Motivo con mayor incidencia"
      />
    </KpiBand>
  );
}

const costOf = (losses: readonly StockAdjustment[]): string =>
  moneyText(sumSoles(losses.map(({ costImpact }) => readableOrZero(costImpact))));
