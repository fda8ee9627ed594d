import { Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { EmptyState } from "#app/widgets/EmptyState";
import { type Column, NarrowLine, RecordList } from "#app/widgets/RecordList";
import { SectionCard } from "#app/widgets/SectionCard";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { formatDateTime } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { StockAdjustment } from "#core/db/records/stock";
import styles from "./WasteTable.module.css";
import { lossOf } from "./wasteFigureRules";
import { wastedQuantityText } from "./wasteListRules";
import { isAlarming, wasteBadgeLabel } from "./wasteReasonRules";

interface WasteTableProps {
  adjustments: readonly StockAdjustment[];
  listKey: string;
  /** The button below an empty list. */
  emptyAction: ReactNode;
}

export const WasteTable = ({ adjustments, listKey, emptyAction }: WasteTableProps) => (
  <RecordList
    label="Registros de desperdicio"
    items={adjustments}
    keyOf={({ id }) => id}
    listKey={listKey}
    columns={columns}
    phoneRow={(adjustment) => ({
      title: adjustment.itemName,
      subtitle: `${formatDateTime(adjustment.createdAt)} · ${adjustment.authorizedBy}`,
      more: (
        <>
          <ReasonBadge {...adjustment} />
          {adjustment.notes}
        </>
      ),
      trailing: (
        <>
          {wastedQuantityText(adjustment)}
          <br />
          {lossText(adjustment)}
        </>
      ),
    })}
    empty={
      <SectionCard>
        <EmptyState
          icon={Trash2}
          title="No se encontraron mermas"
          description="No hay registros de mermas que coincidan con los filtros actuales o no se ha registrado ningún descarte aún."
          action={emptyAction}
        />
      </SectionCard>
    }
  />
);

const columns: readonly Column<StockAdjustment>[] = [
  {
    title: "Fecha y Hora",
    cell: ({ createdAt }) => <span className={styles.time}>{formatDateTime(createdAt)}</span>,
  },
  {
    title: "Tipo",
    isWideOnly: true,
    cell: ({ itemType }) =>
      itemType === "PRODUCT" ? (
        <StatusBadge dot={false}>Producto</StatusBadge>
      ) : (
        <StatusBadge variant="brand" dot={false}>
          Insumo
        </StatusBadge>
      ),
  },
  {
    title: "Artículo Mermado",
    cell: ({ itemName, notes, authorizedBy }) => (
      <>
        <strong>{itemName}</strong>
        <NarrowLine>{[authorizedBy, notes].filter(Boolean).join(" · ")}</NarrowLine>
      </>
    ),
  },
  { title: "Cantidad", isNumeric: true, cell: wastedQuantityText },
  { title: "Pérdida Estimada", isNumeric: true, cell: (adjustment) => lossText(adjustment) },
  { title: "Motivo", cell: (adjustment) => <ReasonBadge {...adjustment} /> },
  { title: "Observación", isWideOnly: true, cell: ({ notes }) => notes ?? "Sin nota" },
  { title: "Responsable", isWideOnly: true, cell: ({ authorizedBy }) => authorizedBy },
];

const lossText = (adjustment: StockAdjustment): string => moneyText(lossOf(adjustment));

const ReasonBadge = ({ reason }: Pick<StockAdjustment, "reason">) => (
  <StatusBadge variant={isAlarming(reason) ? "danger" : "neutral"}>
    {wasteBadgeLabel(reason)}
  </StatusBadge>
);
