/*
 * Renders finished production runs as a list with a full set of columns and a shorter row for
 * phones. Both draw on the same small formatters, so a run's time, units and cost read alike in
 * either. The runs arrive as props and are passed on in the order given: nothing here loads, sorts
 * or filters them.
 */
import { ChefHat } from "lucide-react";
import { EmptyState } from "#app/widgets/EmptyState";
import { ListSection } from "#app/widgets/ListSection";
import { type Column, RecordList } from "#app/widgets/RecordList";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { displayTime, formatShortDate } from "#core/calendar";
import { formatFixed } from "#core/db/money/numbers";
import { moneyText } from "#core/db/money/soles";
import type { ProductionRun } from "#core/db/records/production";
import { batchesText } from "./productionRunRules";

interface RunHistoryProps {
  /** The newest first. */
  runs: readonly ProductionRun[];
  /**
   * Handed to RecordList unchanged; the rows themselves are keyed by the run's id.
   */
  listKey: string;
}

export const RunHistory = ({ runs, listKey }: RunHistoryProps) => (
  <ListSection
    title="Registro Historico de Hornadas y Lotes"
    detail="Auditoria completa de insumos descontados e ingreso de mercaderia a la vitrina"
  >
    <RecordList
      label="Hornadas"
      items={runs}
      keyOf={({ id }) => id}
      listKey={listKey}
      columns={columns}
      phoneRow={(run) => ({
        title: run.productName,
        subtitle: `${timeText(run)} · ${run.producedByName}`,
        more: run.notes,
        trailing: (
          <>
            {unitsText(run)}
            <br />
            {moneyText(run.totalProductionCost)}
          </>
        ),
      })}
      empty={
        <SectionCard>
          <EmptyState
            icon={ChefHat}
            title="No hay hornadas registradas"
            description="Cuando el taller registre una hornada, quedara guardada aqui con el detalle de costos y responsable."
          />
        </SectionCard>
      }
    />
  </ListSection>
);

/** 03 Mar 14:07 */
const timeText = ({ producedAt }: ProductionRun): string =>
  `${formatShortDate(producedAt).slice(0, "03 Mar".length)} ${displayTime(producedAt)}`;

/**
 * The plus marks stock coming in: 200 units read "+200 u".
 */
const unitsText = ({ unitsProduced }: ProductionRun): string => `+${unitsProduced} u`;

/**
 * RunHistory reads this constant only when it renders, after the module has been evaluated, so it
 * may stand below the component.
 */
const columns: readonly Column<ProductionRun>[] = [
  { title: "Fecha / Hora", cell: timeText },
  { title: "Producto", cell: ({ productName }) => <strong>{productName}</strong> },
  { title: "Hornadas", isNumeric: true, cell: batchesText },
  { title: "Unidades", isNumeric: true, cell: unitsText },
  {
    title: "Costo Total",
    isNumeric: true,
    cell: ({ totalProductionCost }) => moneyText(totalProductionCost),
  },
  {
    title: "Costo Unit.",
    isNumeric: true,
    isWideOnly: true,
    // Three decimals, because bread costs fractions of a centimo to tell apart: 0.205 would lose
    // its last digit with two.
    cell: ({ unitCost }) => `S/ ${formatFixed(unitCost, 3)}`,
  },
  { title: "Responsable", cell: ({ producedByName }) => producedByName },
  { title: "Notas", isWideOnly: true, cell: ({ notes }) => notes ?? "—" },
  {
    title: "Estado",
    isWideOnly: true,
    // Takes nothing from the run: a run is stored in the same transaction that adds its units to
    // the product, so there is no other state to show.
    cell: () => <StatusBadge variant="success">Vitrina</StatusBadge>,
  },
];
