/*
 * Shows one transfer as a document: the business, origin and destination, notes, the goods with
 * sent and received quantities, and room for two signatures. It only reads the transfer it is
 * given and changes nothing. What has arrived is worked out by arrivedText and arrivedQuantity,
 * and packages by transferPackagesText, so the table and the phone rows follow the same rules.
 */
import { FileText } from "lucide-react";
import { useId } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import { CellLines, type Column, RecordList } from "#app/widgets/RecordList";
import { displayDate, limaDate } from "#core/calendar";
import type { StoreTransfer, StoreTransferItem } from "#core/db/records/transfer";
import { transferPackagesText } from "./reception/transferReceptionRules";
import styles from "./TransferGuideModal.module.css";
import { arrivedQuantity, arrivedText } from "./transferRules";

interface TransferGuideModalProps {
  transfer: StoreTransfer;
  onClose: () => void;
}

/** What travels with the goods, to read and to check against. */
export function TransferGuideModal({ transfer, onClose }: TransferGuideModalProps) {
  // Only the heading uses the session's store; the names of both places come from the transfer
  // itself.
  const { store } = useSession();
  const { originNotes, destinationNotes } = transfer;
  // Parts without content are left out: the tax number and either note. The receiver's line always
  // stays and says that delivery is pending while there is no name, also when the name is an empty
  // text. The phone row repeats what the columns show, so a change to one usually belongs in the
  // other.
  return (
    <ModalShell
      id={useId()}
      title="Guía de Traslado Interno de Mercadería"
      icon={FileText}
      wide
      onClose={onClose}
      footer={<ActionButton label="Cerrar" variant="secondary" onClick={onClose} />}
    >
      <div className={styles.guide}>
        <header className={styles.heading}>
          <div>
            <strong>{store?.businessName}</strong>
            {store?.taxId && <p>RUC: {store.taxId}</p>}
            <p>Documento Oficial de Control y Despacho Interno</p>
          </div>
          <div className={styles.number}>
            <strong>{transfer.transferNumber}</strong>
            <p>Fecha: {displayDate(limaDate(transfer.sentAt))}</p>
          </div>
        </header>
        <dl className={styles.places}>
          <div>
            <dt>Punto de Partida (Origen)</dt>
            <dd>{transfer.originStoreName}</dd>
            <dd>Despachado por: {transfer.sentByUserName}</dd>
          </div>
          <div>
            <dt>Punto de Llegada (Destino)</dt>
            <dd>{transfer.destinationStoreName}</dd>
            <dd>Recibido por: {transfer.receivedByUserName || "Pendiente de entrega"}</dd>
          </div>
        </dl>
        {originNotes && (
          <p>
            <strong>Observación Remitente:</strong> {originNotes}
          </p>
        )}
        {destinationNotes && (
          <p>
            <strong>Observación Receptor:</strong> {destinationNotes}
          </p>
        )}
        <RecordList
          label="Mercadería del traslado"
          items={transfer.items}
          keyOf={({ productId }) => productId}
          columns={columnsOf(transfer)}
          phoneRow={(item) => ({
            title: item.productName,
            subtitle: `Cant. Recibida: ${arrivedText(transfer, item, item.unit)}`,
            more: transferPackagesText(item, item.quantitySent),
            trailing: `${item.quantitySent} ${item.unit}`,
          })}
        />
        <div className={styles.signatures}>
          <span>Firma Despachador</span>
          <span>Firma Receptor</span>
        </div>
      </div>
    </ModalShell>
  );
}

/**
 * Needs the whole transfer, because what arrived is judged from transfer and item together. The
 * unit has a column of its own, so arrivedText gets none here, unlike in the phone row.
 */
const columnsOf = (transfer: StoreTransfer): readonly Column<StoreTransferItem>[] => [
  { title: "Ítem / Descripción", cell: ({ productName }) => <strong>{productName}</strong> },
  { title: "Unidad", cell: ({ unit }) => unit },
  {
    title: "Cant. Enviada",
    isNumeric: true,
    // The packages are those of the quantity sent.
    cell: (item) => (
      <CellLines title={item.quantitySent} detail={transferPackagesText(item, item.quantitySent)} />
    ),
  },
  {
    title: "Cant. Recibida",
    isNumeric: true,
    // The title is a text, but the packages need a number, hence the second function for the same
    // quantity.
    cell: (item) => (
      <CellLines
        title={arrivedText(transfer, item)}
        detail={transferPackagesText(item, arrivedQuantity(transfer, item))}
      />
    ),
  },
];
