import { ReceiptText } from "lucide-react";
import { EmptyState } from "#app/widgets/EmptyState";
import { ListSection } from "#app/widgets/ListSection";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { StatusBadge } from "#app/widgets/StatusBadge";
import type { PurchaseSummary } from "#cash/audit/auditDatasetRules";
import { displayDateTime } from "#core/calendar";
import { moneyText } from "#core/db/money/soles";
import type { AuditHubData } from "../useAuditHubData";

/** What suppliers brought, and who took it in. */
export function PurchaseSection({ hub }: { hub: AuditHubData }) {
  const columns: readonly Column<PurchaseSummary>[] = [
    { title: "Factura", cell: ({ invoiceNumber }) => <strong>{invoiceNumber}</strong> },
    { title: "Proveedor", cell: ({ supplierName }) => supplierName },
    { title: "Recepcion", cell: ({ createdAt }) => displayDateTime(createdAt) },
    {
      title: "Recibido por",
      cell: ({ receivedBy, tenantId }) => (
        <CellLines title={receivedBy} detail={hub.storeNameOf(tenantId)} />
      ),
    },
    { title: "Items", isNumeric: true, isWideOnly: true, cell: ({ itemCount }) => itemCount },
    {
      title: "Monto total",
      isNumeric: true,
      cell: ({ totalAmount }) => moneyText(totalAmount ?? 0),
    },
    {
      title: "Estado",
      isWideOnly: true,
      cell: () => <StatusBadge variant="success">Registrado</StatusBadge>,
    },
  ];

  return (
    <ListSection
      title="Recepcion de facturas de compra"
      detail={`${hub.purchases.length} facturas`}
    >
      <RecordList
        label="Recepcion de facturas de compra"
        items={hub.purchases}
        keyOf={({ id }) => id}
        listKey={hub.listKey}
        columns={columns}
        phoneRow={({
          invoiceNumber,
          supplierName,
          createdAt,
          receivedBy,
          tenantId,
          totalAmount,
        }) => ({
          title: supplierName,
          subtitle: [invoiceNumber, displayDateTime(createdAt)].filter(Boolean).join(" · "),
          more: [receivedBy, hub.storeNameOf(tenantId)].filter(Boolean).join(" · "),
          trailing: moneyText(totalAmount ?? 0),
        })}
        empty={<EmptyState icon={ReceiptText} title="Sin facturas de compra registradas" />}
      />
    </ListSection>
  );
}
