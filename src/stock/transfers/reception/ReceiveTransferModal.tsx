/*
 * Lets a store count an arriving transfer, decide what the plan leaves open, and confirm. The
 * typed texts, decisions and notes are state; the numbers are read from the texts at each render,
 * so the two can't drift apart. The reception plan comes from a live query and also settles which
 * items need a second count. As long as something is missing, blocker names it for the dialog.
 * What is finally sent is the same reception object that the blocker was worked out from.
 */
import { useState } from "react";
import { serviceRegistry } from "#app/serviceRegistry";
import { useSession } from "#app/session";
import { FieldHeading } from "#app/widgets/Field";
import { useFormFactor } from "#app/widgets/formFactor";
import { Notice } from "#app/widgets/Notice";
import { TextareaField } from "#app/widgets/TextareaField";
import { useAction } from "#app/widgets/useAction";
import { useLiveQuery } from "#app/widgets/useLiveQuery";
import type { ProductId } from "#core/db/records/ids";
import type { StoreTransfer } from "#core/db/records/transfer";
import { TransferDialog } from "../TransferDialog";
import type { ReceptionPlan } from "../transferMatchRules";
import { ReceivedItem } from "./ReceivedItem";
import styles from "./ReceiveTransferModal.module.css";
import {
  itemsInOtherUnit,
  type ReceptionDecision,
  type ReceptionDecisions,
  readReceived,
  transferReceiveBlocker,
} from "./transferReceptionRules";

interface ReceiveTransferModalProps {
  transfer: StoreTransfer;
  onReceived: () => void;
  onClose: () => void;
}

/** Counts what arrived against what was sent. */
export function ReceiveTransferModal(props: ReceiveTransferModalProps) {
  const { transfer, onReceived, onClose } = props;
  const { items, originNotes, originStoreName } = transfer;
  const { user } = useSession();
  const isPhone = useFormFactor().formFactor === "PHONE";
  // Starts with the quantities sent, so a complete delivery needs no typing. Kept as text, because
  // a number couldn't hold a half-typed entry such as "0.".
  const [typed, setTyped] = useState<Readonly<Record<ProductId, string>>>(() =>
    Object.fromEntries(items.map(({ productId, quantitySent }) => [productId, `${quantitySent}`])),
  );
  // Second count, for the items that itemsInOtherUnit picks. It starts empty, so no number is
  // proposed for them.
  const [typedHere, setTypedHere] = useState<Readonly<Record<ProductId, string>>>({});
  const [decisions, setDecisions] = useState<ReceptionDecisions>({});
  const [notes, setNotes] = useState("");
  const { received, error } = readReceived(items, typed);

  const { plan, loadError } = useReceptionPlan(transfer);
  // Needs the plan, which is undefined at first and may change while the dialog is open; the items
  // to be counted again follow it.
  const here = readReceived(itemsInOtherUnit(items, plan), typedHere);
  const reception = { received, shelved: here.received, decisions, notes };
  // The first reason wins: a plan that failed to load, an error in the counts, one in the second
  // counts, and only then the rules for the whole reception. Those need a plan, so without one the
  // text says that the products are still being looked at.
  const blocker =
    loadError ??
    error ??
    here.error ??
    (plan
      ? transferReceiveBlocker(items, plan, reception)
      : "Revisando los productos en esta tienda...");

  const receive = useAction(async () => {
    // onReceived runs only after the service has succeeded. If it fails, the state stays and
    // nothing has to be counted again.
    await serviceRegistry.transfers.receiveTransfer(transfer.id, { ...reception, user });
    onReceived();
  }, "Error al confirmar la recepción en la base de datos.");

  // Merges on two levels: the decisions for other products stay, and so do the parts of this
  // product's decision that change doesn't name. Spreading a decision that isn't there yet adds
  // nothing.
  const decide = (productId: ProductId, change: ReceptionDecision) =>
    setDecisions((current) => ({ ...current, [productId]: { ...current[productId], ...change } }));

  return (
    <TransferDialog
      title={`${isPhone ? "Recibir" : "Recepción Física de Mercadería ·"} ${transfer.transferNumber}`}
      subtitle={`Viene desde: ${originStoreName}`}
      submitLabel="Confirmar Recepción & Sumar Stock"
      blocker={blocker}
      action={receive}
      onClose={onClose}
    >
      <Notice>
        <strong>Instrucción de Control:</strong> Verifique físicamente cada producto contra la
        cantidad despachada. Las existencias ingresarán automáticamente al inventario de su tienda
        únicamente al confirmar la recepción.
      </Notice>
      {originNotes && (
        <p>
          <strong>Nota del Remitente:</strong> {originNotes}
        </p>
      )}
      <section>
        <FieldHeading title="Cotejo Físico de Ítems" />
        <ul className={styles.items}>
          {items.map((item) => {
            const { productId } = item;
            return (
              <ReceivedItem
                key={productId}
                item={item}
                text={typed[productId] ?? ""}
                received={received[productId] ?? 0}
                onType={(text) => setTyped((current) => ({ ...current, [productId]: text }))}
                textHere={typedHere[productId] ?? ""}
                shelved={here.received[productId] ?? 0}
                onTypeHere={(text) =>
                  setTypedHere((current) => ({ ...current, [productId]: text }))
                }
                entry={plan?.get(productId)}
                originStoreName={originStoreName}
                decision={decisions[productId] ?? {}}
                onDecide={(change) => decide(productId, change)}
              />
            );
          })}
        </ul>
      </section>
      <TextareaField
        label="Observaciones de Llegada / Discrepancias"
        rows={2}
        placeholder="Ej: Todo conforme, sellos intactos..."
        value={notes}
        onChange={setNotes}
      />
    </TransferDialog>
  );
}

/**
 * Both fields are missing until the first answer; after that exactly one is set.
 */
interface LoadedPlan {
  readonly plan?: ReceptionPlan;
  readonly loadError?: string;
}

/** Follows what is stored: a product that arrives or is added meanwhile needs no second look. */
function useReceptionPlan(transfer: StoreTransfer): LoadedPlan {
  const loaded = useLiveQuery(async (): Promise<LoadedPlan> => {
    // A failure becomes a value here, so the dialog can block with a message instead of waiting
    // for a plan that won't come.
    try {
      return { plan: await serviceRegistry.transfers.getReceptionPlan(transfer) };
    } catch (error) {
      console.error("[traslados]", error);
      return { loadError: "No se pudieron revisar los productos en esta tienda." };
    }
  }, [transfer]);
  // The live query gives undefined until its first result. The empty object lets the caller
  // destructure it all the same.
  return loaded ?? {};
}
