/*
 * Lists transfers as columns or as phone rows, with the same actions in both. The session's store
 * decides what can be done: the destination may receive a transfer and the origin may cancel it,
 * both only while it is in transit and the session isn't read-only. Nothing is changed here; the
 * buttons hand the transfer to the parent's callbacks. The helpers below the component build the
 * route and goods texts that both layouts share.
 */
import { ArrowRight, Truck } from "lucide-react";
import type { ReactNode } from "react";
import { useSession } from "#app/session";
import { ActionButton } from "#app/widgets/ActionButton";
import { EmptyState } from "#app/widgets/EmptyState";
import { CellLines, type Column, NarrowLine, RecordList } from "#app/widgets/RecordList";
import { SectionCard } from "#app/widgets/SectionCard";
import { formatDateTime } from "#core/calendar";
import type { IsoTime } from "#core/db/records/ids";
import type { StoreTransfer } from "#core/db/records/transfer";
import { TransferStatusBadge } from "./TransferStatusBadge";
import styles from "./TransfersTable.module.css";

interface TransfersTableProps {
  transfers: readonly StoreTransfer[];
  /**
   * Goes to RecordList as it is. It isn't the key of a row, which comes from the transfer's id.
   */
  listKey: string;
  /** One of them is being changed. */
  isBusy: boolean;
  onOpenGuide: (transfer: StoreTransfer) => void;
  onCancel: (transfer: StoreTransfer) => void;
  onReceive: (transfer: StoreTransfer) => void;
}

export function TransfersTable(props: TransfersTableProps) {
  const { transfers, listKey, isBusy, onOpenGuide, onCancel, onReceive } = props;
  const { storeId, isReadOnly } = useSession();

  function actionsOf(transfer: StoreTransfer): ReactNode {
    // Whatever is no longer in transit is closed and keeps just the guide button. Say store A
    // sends to store B: while it is open, A sees the cancel button, B the receive button, and a
    // third store only the guide.
    const isOpen = transfer.status === "EN_TRANSITO" && !isReadOnly;
    return (
      <span className={styles.actions}>
        {isOpen && transfer.destinationStoreId === storeId && (
          <ActionButton
            label="Recibir Mercadería"
            size="sm"
            disabled={isBusy}
            onClick={() => onReceive(transfer)}
          />
        )}
        {isOpen && transfer.originStoreId === storeId && (
          <ActionButton
            label="Cancelar Envío"
            title="Anular despacho y regresar mercadería al stock de la tienda"
            variant="secondary"
            size="sm"
            disabled={isBusy}
            onClick={() => onCancel(transfer)}
          />
        )}
        <ActionButton
          label="Guía"
          title="Ver Guía de Traslado"
          variant="secondary"
          size="sm"
          onClick={() => onOpenGuide(transfer)}
        />
      </span>
    );
  }

  const columns: readonly Column<StoreTransfer>[] = [
    {
      title: "Guía Traslado",
      cell: ({ transferNumber }) => <strong className={styles.number}>{transferNumber}</strong>,
    },
    {
      title: "Origen y Destino",
      // The goods have a column of their own that is wide-only, so they are repeated here as a
      // NarrowLine.
      cell: (transfer) => (
        <>
          {routeOf(transfer)}
          <NarrowLine>{itemsText(transfer)}</NarrowLine>
        </>
      ),
    },
    {
      title: "Productos / Items",
      isWideOnly: true,
      cell: (transfer) => (
        <CellLines
          title={`${transfer.totalItems} unidades`}
          detail={<span className={styles.items}>{itemsText(transfer)}</span>}
        />
      ),
    },
    {
      title: "Despacho",
      cell: ({ sentAt, sentByUserName }) => (
        <CellLines title={timeOf(sentAt)} detail={`Por: ${sentByUserName}`} />
      ),
    },
    {
      title: "Recepción",
      isWideOnly: true,
      // The presence of receivedAt decides, not the status. Without it the cell falls back to a
      // text made from the status.
      cell: (transfer) =>
        transfer.receivedAt ? (
          <CellLines
            title={timeOf(transfer.receivedAt)}
            detail={`Por: ${transfer.receivedByUserName}`}
          />
        ) : (
          arrivalText(transfer)
        ),
    },
    { title: "Estado", cell: ({ status }) => <TransferStatusBadge status={status} /> },
    { title: "Acciones", cell: actionsOf },
  ];

  return (
    <RecordList
      label="Traslados"
      items={transfers}
      keyOf={({ id }) => id}
      listKey={listKey}
      columns={columns}
      isFaded={({ status }) => status === "CANCELADO"}
      phoneRow={(transfer) => ({
        title: transfer.transferNumber,
        more: (
          <>
            <span className={styles.route}>{routeOf(transfer)}</span>
            <TransferStatusBadge status={transfer.status} />
            {formatDateTime(transfer.sentAt)}
            <span className={styles.goods}>{itemsText(transfer)}</span>
            {actionsOf(transfer)}
          </>
        ),
        trailing: `${transfer.totalItems} u`,
      })}
      empty={
        <SectionCard>
          <EmptyState
            icon={Truck}
            title="No se encontraron traslados"
            description="Inicia un nuevo envío para mover mercadería entre sucursales de tu empresa."
          />
        </SectionCard>
      }
    />
  );
}

/**
 * These const helpers may stand below the component because they are first called during a render,
 * when the module has loaded. A call at the top level above this line would throw.
 */
const timeOf = (time: IsoTime) => <span className={styles.time}>{formatDateTime(time)}</span>;

const routeOf = ({ originStoreName, destinationStoreName }: StoreTransfer) => (
  <>
    {originStoreName}{" "}
    <span className={styles.destination}>
      <ArrowRight size={14} aria-label="a" className={styles.arrow} /> {destinationStoreName}
    </span>
  </>
);

/**
 * Two of one product and one of another read "2x Pan, 1x Torta". The quantities are those sent,
 * even when the reception counted something else.
 */
const itemsText = ({ items }: StoreTransfer): string =>
  items.map(({ quantitySent, productName }) => `${quantitySent}x ${productName}`).join(", ");

/**
 * Asked only for transfers without receivedAt, so each status except CANCELADO reads as still on
 * its way.
 */
const arrivalText = ({ status }: StoreTransfer): string =>
  status === "CANCELADO" ? "Despacho anulado" : "Pendiente de llegada";
