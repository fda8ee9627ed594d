import { Truck } from "lucide-react";
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { KpiCard } from "#app/widgets/KpiCard";
import { ModalShell } from "#app/widgets/ModalShell";
import { type Column, RecordList } from "#app/widgets/RecordList";
import type { StoreTransfer, StoreTransferItem } from "#core/db/records/transfer";
import { arrivedText } from "#stock/transfers/transferRules";
import styles from "./CountSessionDetailModal.module.css";

interface TransferDetailModalProps {
  transfer: StoreTransfer;
  onClose: () => void;
}

/** What was sent, and whether it arrived. */
export function TransferDetailModal({ transfer, onClose }: TransferDetailModalProps) {
  const { originNotes, destinationNotes, status } = transfer;
  const arrivedOf = (item: StoreTransferItem) => arrivedText(transfer, item);
  const stateOf = (item: StoreTransferItem) => arrivalState(transfer, item);
  const columns: readonly Column<StoreTransferItem>[] = [
    { title: "Producto", cell: ({ productName }) => <strong>{productName}</strong> },
    { title: "Despachado", isNumeric: true, cell: ({ quantitySent }) => quantitySent },
    { title: "Recibido", isNumeric: true, cell: arrivedOf },
    { title: "Estado", cell: stateOf },
  ];
  return (
    <ModalShell
      id={useId()}
      title={transfer.transferNumber}
      icon={Truck}
      wide
      onClose={onClose}
      footer={<ActionButton label="Cerrar" variant="secondary" onClick={onClose} />}
    >
      <div className={styles.content}>
        <p className={styles.eyebrow}>Guia interna de traslado</p>
        <div className={styles.figures}>
          <KpiCard
            label="Tienda origen"
            value={transfer.originStoreName}
            detail={`Despachado por: ${transfer.sentByUserName}`}
          />
          <KpiCard
            label="Tienda destino"
            value={transfer.destinationStoreName}
            detail={`Receptor: ${transfer.receivedByUserName || (transfer.status === "CANCELADO" ? "-" : "En transito")}`}
          />
        </div>
        <RecordList
          label="Productos del traslado"
          items={transfer.items}
          keyOf={({ productId }) => productId}
          columns={columns}
          phoneRow={(item) => ({
            title: item.productName,
            subtitle: `Despachado ${item.quantitySent} · Recibido ${arrivedOf(item)}`,
            trailing: stateOf(item),
          })}
        />
        {originNotes && (
          <p>
            <strong>Observaciones de despacho:</strong> {originNotes}
          </p>
        )}
        {destinationNotes && (
          <p>
            {status !== "CANCELADO" && <strong>Observaciones de recepción: </strong>}
            {destinationNotes}
          </p>
        )}
      </div>
    </ModalShell>
  );
}

/** Before somebody counts it, an item says that all of it arrived. */
function arrivalState(
  { status }: StoreTransfer,
  { quantitySent, quantityReceived }: StoreTransferItem,
): string {
  if (status === "CANCELADO") return "Anulado";
  if (status === "EN_TRANSITO") return "En camino";
  return quantityReceived === quantitySent ? "Conforme" : "Diferencia";
}
