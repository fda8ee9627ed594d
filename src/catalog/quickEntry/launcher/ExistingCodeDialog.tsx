/*
 * Tells somebody that a code is registered already, shows the name of its product and offers to
 * open that product or to go on scanning. It keeps no state: each answer is handed to a callback,
 * and closing is up to the caller.
 */
import { ScanBarcode } from "lucide-react";
import { useId } from "react";
import { ActionButton } from "#app/widgets/ActionButton";
import { ModalShell } from "#app/widgets/ModalShell";
import type { Product } from "#core/db/records/product";

interface ExistingCodeDialogProps {
  product: Product;
  onContinue: () => void;
  onOpen: () => void;
  onClose: () => void;
}

export const ExistingCodeDialog = (props: ExistingCodeDialogProps) => (
  <ModalShell
    id={useId()}
    title="Este código ya está registrado"
    icon={ScanBarcode}
    onClose={props.onClose}
    footer={
      <>
        <ActionButton label="Abrir producto" variant="secondary" onClick={props.onOpen} />
        <ActionButton label="Seguir escaneando" onClick={props.onContinue} data-starts-focused />
      </>
    }
  >
    <strong>{props.product.name}</strong>
  </ModalShell>
);
