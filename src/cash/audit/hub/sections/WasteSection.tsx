import { Trash2 } from "lucide-react";
import { EmptyState } from "#app/widgets/EmptyState";
import { ListSection } from "#app/widgets/ListSection";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import { displayDateTime } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { StockAdjustment } from "#core/db/records/stock";
import { lossOf } from "#stock/waste/wasteFigureRules";
import { wasteBadgeLabel } from "#stock/waste/wasteReasonRules";
import type { AuditHubData } from "../useAuditHubData";

/** What was thrown away, broke or wasn't there any more. */
export function WasteSection({ hub }: { hub: AuditHubData }) {
  const columns: readonly Column<StockAdjustment>[] = [
    { title: "Fecha", cell: ({ createdAt }) => displayDateTime(createdAt) },
    { title: "Producto", cell: ({ itemName }) => <strong>{itemName}</strong> },
    { title: "Cantidad", isNumeric: true, cell: quantityText },
    { title: "Causa", cell: reasonBadge },
    {
      title: "Responsable",
      cell: (adjustment) => (
        <CellLines
          title={responsibleFor(adjustment)}
          detail={hub.storeNameOf(adjustment.tenantId)}
        />
      ),
    },
    { title: "Impacto", isNumeric: true, cell: lossText },
    { title: "Observaciones", isWideOnly: true, cell: ({ notes }) => notes || "-" },
  ];

  return (
    <ListSection
      title="Mermas, roturas y perdidas"
      detail={
        <StatusBadge variant="danger" dot={false}>
          Perdida {moneyText(hub.metrics.totalMermasCost)}
        </StatusBadge>
      }
    >
      <RecordList
        label="Mermas, roturas y perdidas"
        items={hub.adjustments}
        keyOf={({ id }) => id}
        listKey={hub.listKey}
        columns={columns}
        phoneRow={(adjustment) => ({
          title: adjustment.itemName,
          subtitle: `${displayDateTime(adjustment.createdAt)} · ${responsibleFor(adjustment)}`,
          more: (
            <>
              {quantityText(adjustment)}
              {reasonBadge(adjustment)}
              {[hub.storeNameOf(adjustment.tenantId), adjustment.notes].filter(Boolean).join(" · ")}
            </>
          ),
          trailing: lossText(adjustment),
        })}
        empty={<EmptyState icon={Trash2} title="Sin mermas registradas" />}
      />
    </ListSection>
  );
}

const quantityText = ({ quantity, unit, isSurplus }: StockAdjustment) =>
  `${isSurplus ? "+" : "-"}${quantity} ${unit || "u"}`;

const reasonBadge = ({ reason }: StockAdjustment) => (
  <StatusBadge dot={false}>{wasteBadgeLabel(reason)}</StatusBadge>
);

const responsibleFor = ({ authorizedBy }: StockAdjustment) => authorizedBy || "Administracion";

const lossText = (adjustment: StockAdjustment) => moneyText(lossOf(adjustment) ?? 0);
