/*
 * Shows the number of recipes beside the batches, units and cost that runsOfDay adds up for the
 * current day in Lima.
 */
import { KpiBand, KpiCard } from "#app/widgets/KpiCard";
import { limaDate } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { ProductionRun } from "#core/db/records/production";
import { runsOfDay } from "./productionRunRules";

interface ProductionKpisProps {
  isUnread: boolean;
  recipeCount: number;
  runs: readonly ProductionRun[];
}

export function ProductionKpis({ isUnread, recipeCount, runs }: ProductionKpisProps) {
  // The date is taken at each render, so after midnight the figures move on with the next render.
  const today = runsOfDay(runs, limaDate(new Date()));
  return (
    <KpiBand isUnread={isUnread}>
      <KpiCard label="Recetas Activas" value={recipeCount} detail="Fichas registradas" />
      <KpiCard label="Hornadas Hoy" value={today.count} detail="Lotes producidos hoy" />
      <KpiCard
        label="Unidades Producidas Hoy"
        value={`${today.units} u`}
        detail="Total piezas elaboradas"
      />
      <KpiCard
        label="Costo Invertido Hoy"
        value={moneyText(today.cost)}
        detail="Materia prima consumida"
      />
    </KpiBand>
  );
}
