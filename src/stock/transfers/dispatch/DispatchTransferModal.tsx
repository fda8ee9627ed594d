/*
 * Collects the destination, the goods and the notes of a new transfer and registers it. The lines
 * live here; the catalog panel and the items panel both change them through update functions, so
 * what one adds the other shows. Submitting needs a destination, at least one line and no quantity
 * error. The transfer service then gets everything in one call, and the transfer it returns goes
 * to the parent.
 */
import { useState } from "react";
import { storeCardName, storeGroupOf } from "#admin/stores/storeScopeRules";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { Notice } from "#app/widgets/Notice";
import { SelectField } from "#app/widgets/SelectField";
import { TextareaField } from "#app/widgets/TextareaField";
import { useAction } from "#app/widgets/useAction";
import type { Product } from "#core/db/records/product";
import type { StoreTransfer } from "#core/db/records/transfer";
import { TransferDialog } from "../TransferDialog";
import { DispatchItemsPanel } from "./DispatchItemsPanel";
import styles from "./DispatchTransferModal.module.css";
import { type DispatchLines, sentQuantityError } from "./dispatchLineRules";
import { OriginCatalogPanel } from "./OriginCatalogPanel";

interface DispatchTransferModalProps {
  /** Those of the store that sends. */
  products: readonly Product[];
  onDispatched: (transfer: StoreTransfer) => void;
  onClose: () => void;
}

/** Chooses goods and the store that they go to. */
export function DispatchTransferModal(props: DispatchTransferModalProps) {
  const { products, onDispatched, onClose } = props;
  const { user, store, storeId, stores } = useSession();
  const destinations = storeGroupOf(storeId, stores).filter(({ id }) => id !== storeId);
  // A single possible destination is chosen from the start. With several the field begins empty,
  // so that nobody sends to the first one by oversight.
  const [destinationId, setDestinationId] = useState(
    destinations.length === 1 ? destinations[0]?.id : undefined,
  );
  const [lines, setLines] = useState<DispatchLines>([]);
  const [notes, setNotes] = useState("");
  // Looked up at each render instead of kept as state: if the chosen store drops out of the group,
  // this becomes undefined and the dialog can't be submitted.
  const destination = destinations.find(({ id }) => id === destinationId);

  // Also true for an empty list, which is why canSubmit asks for the number of lines as well. The
  // check uses the latest products, so a stock that falls below a typed quantity blocks the
  // submit.
  const canSendAll = lines.every(
    ({ productId, quantity }) =>
      !sentQuantityError(
        products.find(({ id }) => id === productId),
        quantity,
      ),
  );

  const dispatch = useAction(async () => {
    if (!store) throw new Error("Los datos de esta tienda todavía no llegaron a este equipo.");
    if (!destination) throw new Error("Tienda de destino no encontrada.");
    const sent = { origin: store, destination, lines, notes, user };
    // The parent hears of it only after the service has succeeded; a rejected call never gets to
    // onDispatched.
    onDispatched(await serviceRegistry.transfers.dispatchTransfer(sent));
  }, "Error al registrar el despacho de mercadería.");

  // Both panels come through here, so the error of an earlier attempt disappears as soon as the
  // goods change.
  function change(update: (current: DispatchLines) => DispatchLines) {
    // React runs the function on the newest lines, so quick changes in a row build on each other.
    setLines(update);
    dispatch.clearError();
  }

  return (
    <TransferDialog
      title="Despacho de Traslado entre Sucursales"
      subtitle={`Origen: ${store ? storeCardName(store) : ""}`}
      submitLabel="Confirmar Envío en Tránsito"
      canSubmit={lines.length > 0 && canSendAll && destination !== undefined}
      isBegun={lines.length > 0}
      action={dispatch}
      onClose={onClose}
    >
      {destinations.length > 0 ? (
        <SelectField
          label="1. Tienda de Destino *"
          placeholder="Elige la tienda"
          options={destinations.map((each) => ({
            value: each.id,
            label: `${storeCardName(each)}${each.taxId ? ` (RUC: ${each.taxId})` : ""}`,
          }))}
          value={destinationId ?? ""}
          onChange={setDestinationId}
        />
      ) : (
        <Notice variant="warning">
          No tienes otras sucursales registradas en esta empresa. Agrega una nueva tienda en Gestión
          de Sucursales para habilitar traslados.
        </Notice>
      )}
      <div className={styles.panels}>
        <OriginCatalogPanel products={products} lines={lines} onChange={change} />
        <DispatchItemsPanel products={products} lines={lines} onChange={change} />
      </div>
      <TextareaField
        label="4. Observaciones de Envío / Guía Remitente"
        rows={2}
        placeholder="Ej: Chofer Luis Rojas, placa ABC-123. Mercadería embalada en 2 cajas selladas..."
        value={notes}
        onChange={setNotes}
      />
    </TransferDialog>
  );
}
