import { Truck } from "lucide-react";
import { useState } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { ListSection } from "#app/widgets/ListSection";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { displayDateTime } from "#core/calendar";
import type { StoreTransfer } from "#core/db/records/transfer";
import { TransferStatusBadge } from "#stock/transfers/TransferStatusBadge";
import { TransferDetailModal } from "../TransferDetailModal";
import type { AuditHubData } from "../useAuditHubData";

/** What the stores sent each other. */
export function TransferSection({ hub }: { hub: AuditHubData }) {
  const [openTransfer, setOpenTransfer] = useState<StoreTransfer | null>(null);

  const columns: readonly Column<StoreTransfer>[] = [
    {
      title: "Guia",
      cell: ({ transferNumber, sentAt }) => (
        <CellLines isBold title={transferNumber} detail={displayDateTime(sentAt)} />
      ),
    },
    { title: "Origen", cell: ({ originStoreName }) => originStoreName },
    { title: "Destino", cell: ({ destinationStoreName }) => destinationStoreName },
    { title: "Productos", isWideOnly: true, cell: goodsText },
    { title: "Despachado por", isWideOnly: true, cell: ({ sentByUserName }) => sentByUserName },
    { title: "Receptor", cell: receiverText },
    { title: "Estado", cell: statusBadge },
    {
      title: "Accion",
      cell: (transfer) => (
        <ActionButton
          label="Ver guia"
          variant="secondary"
          size="sm"
          onClick={() => setOpenTransfer(transfer)}
        />
      ),
    },
  ];

  return (
    <ListSection title="Traslados entre tiendas" detail={`${hub.transfers.length} traslados`}>
      <RecordList
        label="Traslados entre tiendas"
        items={hub.transfers}
        keyOf={({ id }) => id}
        listKey={hub.listKey}
        columns={columns}
        phoneRow={(transfer) => ({
          title: transfer.transferNumber,
          subtitle: `${transfer.originStoreName} a ${transfer.destinationStoreName}`,
          more: (
            <>
              {displayDateTime(transfer.sentAt)}
              {statusBadge(transfer)}
            </>
          ),
          trailing: `${transfer.totalItems} u`,
        })}
        onOpen={setOpenTransfer}
        openLabel={({ transferNumber }) => `Ver la guía ${transferNumber}`}
        empty={<EmptyState icon={Truck} title="Sin traslados entre tiendas" />}
      />
      {openTransfer && (
        <TransferDetailModal transfer={openTransfer} onClose={() => setOpenTransfer(null)} />
      )}
    </ListSection>
  );
}

const goodsText = ({ totalItems, items }: StoreTransfer): string =>
  `${totalItems} u (${items.length} items)`;

const receiverText = ({ receivedByUserName, status }: StoreTransfer): string =>
  receivedByUserName || (status === "CANCELADO" ? "-" : "En espera");

const statusBadge = ({ status }: StoreTransfer) => (
  <TransferStatusBadge status={status} label={status.replace("_", " ")} />
);
